#pragma once

#include <functional>

#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::ui {
// who sent it; also the Parts' ConstMessage
class Message {
public:
    virtual ~Message();
    UI_Node* GetControl() const;
};
using MessageFunction = std::function<void(Message*)>;
// a message of another kind raises "Invalid type conversion."; virtual handlers run the override; `more` are
// bound arguments
template <class O, class M, class... A>
MessageFunction BindMessageFunction(void (O::*handler)(M*, A...), O* object, A... more);
template <class M> MessageFunction BindNonMemberMessageFunction(void (*handler)(M*));

}  // namespace qelui::ui
