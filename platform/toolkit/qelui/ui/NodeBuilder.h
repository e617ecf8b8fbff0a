#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::ui {
// asked first for EVERY node; empty: the toolkit makes it
using NodeFactory = std::function<Ptr<UI_Node>(UTF16String const& kind)>;
// null for a text that is no layout. Ask the root for controls by id. May size a node that the factory gave
struct UI_NodeBuilder {
    static Ptr<UI_Node> Build(std::string const& layoutText, NodeFactory const& = {});
};

}  // namespace qelui::ui
