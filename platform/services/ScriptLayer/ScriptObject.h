#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "platform/core/ZKL/Interface.h"
#include "platform/services/Trivane/LiveObject.h"

namespace ScriptLayer {
// A script passed more or fewer arguments than the method takes.
class IllegalNumberArgs : public ZKL::Exception {
public:
    char const* what() const noexcept override;
};

class ScriptObject : public Trivane::LiveObject {
public:
    // Any function of texts that gives a bool or an InterfacePtr. Checks the number of arguments; numbers and
    // bools become texts.
    // Gives 0. A second function of the same name takes the place of the first.
    template <class F> int RegisterMethod(std::string const& name, F function) {
        return Register(name, std::function(std::move(function)));
    }
    Trivane::Variant Call(std::string const& method, Trivane::Array const& arguments) override;
    std::vector<std::string> GetMethodNames() const override;

private:
    template <class Answer, class... Texts>
    int Register(std::string const& name, std::function<Answer(Texts...)> function) {
        mMethods[name] = [function = std::move(function)](Trivane::Array const& arguments) -> Trivane::Variant {
            if (arguments.size() != sizeof...(Texts)) throw IllegalNumberArgs();
            return [&]<std::size_t... index>(std::index_sequence<index...>) {
                return function(Trivane::ToText(arguments[index])...);
            }
            (std::index_sequence_for<Texts...>());
        };
        return 0;
    }

    std::map<std::string, std::function<Trivane::Variant(Trivane::Array const&)>> mMethods;
};
// Its methods are global functions in every script, such as getFrontend().
ScriptObject& GetAppScriptObject();
}  // namespace ScriptLayer
