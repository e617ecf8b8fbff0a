/*
 * Keeps functions by name for scripts: GetMethodNames() says which ones a script object gets, and
 * Call() finds and runs one; the exceptions it throws reach the script as errors.
 */
#include "platform/services/ScriptLayer/ScriptObject.h"

#include <stdexcept>

namespace ScriptLayer {

char const* IllegalNumberArgs::what() const noexcept { return "Illegal number of arguments."; }

Trivane::Variant ScriptObject::Call(std::string const& method, Trivane::Array const& arguments) {
    auto const found = mMethods.find(method);
    if (found == mMethods.end()) throw std::invalid_argument("There is no method " + method + ".");
    // Its own copy, since the call may put another function in its place.
    auto const function = found->second;
    return function(arguments);
}

std::vector<std::string> ScriptObject::GetMethodNames() const {
    std::vector<std::string> names;
    for (auto const& [name, function] : mMethods) names.push_back(name);
    return names;
}

ScriptObject& GetAppScriptObject() {
    // The static Ptr keeps its own hold, so the object outlives every script that lets go of it.
    static Ptr<ScriptObject> const object = new ScriptObject;
    return *object;
}

}  // namespace ScriptLayer
