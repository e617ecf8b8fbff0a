#pragma once

#include <string>
#include <variant>
#include <vector>

#include "platform/core/ShortNames.h"

namespace Trivane {
class LiveObject;
template <class T> using InterfacePtr = Ptr<T>;
using Variant = std::variant<std::monostate, bool, double, UTF16String, InterfacePtr<LiveObject>>;
using Array = std::vector<Variant>;

// a C++ object that scripts hold
class LiveObject : public virtual qelcore::utility::RefCountedObject {
public:
    // what it throws becomes a script error
    virtual Variant Call(std::string const& method, Array const& arguments) = 0;
    virtual std::vector<std::string> GetMethodNames() const = 0;
    // a script gave the object a function of that name; "onItemAddedToBatch"
    bool canInvoke(std::string const& name) const;
    // calls it without arguments; none there: nothing. Its errors go to the report
    void invoke(std::string const& name);
};
}  // namespace Trivane
