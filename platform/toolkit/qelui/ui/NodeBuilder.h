#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::ui {

// Asked first for every node of a layout, by its kind there. Empty: the toolkit makes it.
using NodeFactory = std::function<Ptr<UI_Node>(UTF16String const& kind)>;

struct UI_NodeBuilder {
    // The topmost node of a layout file; null for a text that is none. Ask it for controls by id. The builder gives a
    // node of the factory the place that the file says.
    static Ptr<UI_Node> Build(std::string const& layoutText, NodeFactory const& = {});
};

}  // namespace qelui::ui
