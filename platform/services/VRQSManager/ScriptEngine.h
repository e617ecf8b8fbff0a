#pragma once

#include <string>

#include "platform/core/ShortNames.h"

namespace VRQSManager {
class IScriptEngine : public virtual qelcore::utility::RefCountedObject {
public:
    // 0 when the script ran. Otherwise the result is the text of the error, which begins with the script's name.
    virtual int Evaluate(UTF16String const& script, std::string const& name, UTF16String& result) = 0;
    // Folders for include(), joined with ";". The last one is looked into first. 0 when they are accepted.
    virtual int SetIncludePaths(UTF16String const& paths) = 0;
};
}  // namespace VRQSManager
