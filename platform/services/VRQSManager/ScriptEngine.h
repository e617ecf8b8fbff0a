#pragma once

#include "platform/core/ShortNames.h"

namespace VRQSManager {
class IScriptEngine : public virtual qelcore::utility::RefCountedObject {
public:
    // 0: ran; else result is the error
    virtual int Evaluate(UTF16String const& script, UTF16String& result) = 0;
    // joined with ";"; 0: accepted
    virtual int SetIncludePaths(UTF16String const& paths) = 0;
};
}  // namespace VRQSManager
