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

// An object of the program that scripts hold. It goes with the last script that does. Belongs to the main thread.
class LiveObject : public virtual qelcore::utility::RefCountedObject {
public:
    // What it throws becomes an error that the script can catch.
    virtual Variant Call(std::string const& method, Array const& arguments) = 0;
    virtual std::vector<std::string> GetMethodNames() const = 0;
    // Whether a script has given the object a function of that name, such as "onItemAddedToBatch".
    bool canInvoke(std::string const& name) const;
    // Calls that function, if there is one, without arguments. Its errors go to the error log.
    void invoke(std::string const& name);
};

// As scripts write it: numbers and bools become texts, nothing is an empty one.
UTF16String ToText(Variant const& value);
}  // namespace Trivane
