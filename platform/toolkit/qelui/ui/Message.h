#pragma once

#include <functional>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::ui {

// What a control tells its handler.
class Message {
public:
    explicit Message(UI_Node* control = nullptr) : mControl(control) {}
    virtual ~Message() = default;

    UI_Node* GetControl() const { return mControl; }  // who sent it

private:
    UI_Node* mControl;
};
using MessageFunction = std::function<void(Message*)>;

// The object is not held: it must live longer than the control. A virtual handler runs the override. A message of
// another kind throws "Invalid type conversion.". `more` are handed on behind the message.
template <class Owner, class M, class... A, class Object, class... B>
MessageFunction BindMessageFunction(void (Owner::*handler)(M*, A...), Object* object, B... more) {
    return [handler, object, more...](Message* message) {
        (object->*handler)(qelcore::utility::NonOptionalDynamicCast<M>(message), more...);
    };
}

template <class M> MessageFunction BindNonMemberMessageFunction(void (*handler)(M*)) {
    return [handler](Message* message) { handler(qelcore::utility::NonOptionalDynamicCast<M>(message)); };
}

}  // namespace qelui::ui
