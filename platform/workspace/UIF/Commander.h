#pragma once

#include "platform/core/ShortNames.h"

namespace UIF {
// Something that plays and edits clips. The commands of the player go to the present target.
class Commander {
public:
    // four letters each: 'Play', 'ShuL' ...
    enum Code {
        kPlay = 0x506C6179,
        kShuttleLeft = 0x5368754C,
        kShuttleStop = 0x53685370,
        kShuttleRight = 0x53687552,
        kShuttleSlowLeft = 0x5368534C,
        kShuttleSlowRight = 0x53685352,
        kSetInPoint = 0x5374496E,
        kSetOutPoint = 0x53744F74,
        kClearInAndOutPoints = 0x436C494F,
    };

    // gives the target up
    virtual ~Commander();
    // true = done
    virtual bool PostCommand(int code) = 0;
    virtual bool GetCommandStatus(int code, bool& enabled, bool& checked, UTF16String& menuText) = 0;

    // null = none; a player sets itself while it has the focus
    static Commander* GetTarget();
    static void SetTarget(Commander* target);
};
}  // namespace UIF
