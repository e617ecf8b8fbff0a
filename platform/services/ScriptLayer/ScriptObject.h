#pragma once

#include <string>
#include <vector>

#include "platform/core/ZKL/Interface.h"
#include "platform/services/Trivane/LiveObject.h"

namespace ScriptLayer {
// "Illegal number of arguments."
class IllegalNumberArgs : public ZKL::Exception {
public:
    char const* what() const noexcept override;
};

class ScriptObject : public Trivane::LiveObject {
public:
    // Any function of texts that gives a bool or an InterfacePtr. Checks the number of arguments; numbers and
    // bools become texts.
    // 0; the same name again takes the place
    template <class F> int RegisterMethod(std::string const& name, F function);
    Trivane::Variant Call(std::string const& method, Trivane::Array const& arguments) override;
    std::vector<std::string> GetMethodNames() const override;
};
// its methods are global functions of every script: getFrontend()
ScriptObject& GetAppScriptObject();
}  // namespace ScriptLayer
