#pragma once

#include "platform/core/ShortNames.h"

namespace UIF {
// base of the player view (services)
class Commander {
public:
    // gives the target up
    virtual ~Commander();
    // null = none; the player sets itself while it has the focus
    static Commander* GetTarget();
    static void SetTarget(Commander*);
    // true = done
    virtual bool PostCommand(int code) = 0;
    virtual bool GetCommandStatus(int code, bool& enabled, bool& checked, UTF16String& menuText) = 0;
};
// codes: 'Play' 0x506C6179  'ShuR' 0x53687552  'ShSp' 0x53685370  'ShuL' 0x5368754C  'ShSR' 0x53685352  'ShSL'
// 0x5368534C
// 'StIn' 0x5374496E  'StOt' 0x53744F74  'ClIO' 0x436C494F
}  // namespace UIF
