/*
 * Fills the queue for tests and reads its panel as text. Collect walks through the nodes of a row,
 * TextOf says what each one shows, and NodesWithText puts them in order from left to right;
 * TextOfRow joins these texts, while NodeInRow picks one node for ToolTip and Click. Add builds a
 * source with its outputs and hands it to the batch, and RowOf finds the rows that belong to them.
 * FindTree has to run before RowOf, which searches the tree it stores.
 */
#include "tests/frontend/QueueRows.h"

#include <algorithm>
#include <boost/algorithm/string/join.hpp>

#include "frontend/src/Core/PanelTypes.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/toolkit/TestHelp.h"

using namespace RWT::Frontend;
using namespace qelui::controls;

namespace {
// An empty result means that the node shows no text, and Collect then leaves it out. Bars count in
// thousandths: 370 becomes "[37%]".
std::string TextOf(UI_Node& node) {
    if (auto* const text = dynamic_cast<UI_StaticText*>(&node)) return UTF16to8(text->GetValue());
    if (auto* const link = dynamic_cast<UI_HotTextButton*>(&node)) return UTF16to8(link->GetText());
    if (auto* const bar = dynamic_cast<UI_ProgressBar*>(&node))
        return bar->IsValueUnknown() ? "[...]" : "[" + std::to_string(bar->GetValue() / 10) + "%]";
    return {};
}

// The nodes that show a text, from left to right.
void Collect(UI_Node& node, float left, std::vector<std::pair<float, UI_Node*>>& found) {
    // A hidden node also hides all that is inside it, so the walk stops here.
    if (!node.UI_IsShown()) return;
    // Positions are relative to the parent, so they are added up on the way down: a text at 10 in
    // a view at 200 counts as 210. Only then can nodes from different views be compared.
    left += node.UI_GetLocalRectF(true).x;
    if (!TextOf(node).empty()) found.emplace_back(left, &node);
    if (auto* const view = dynamic_cast<UI_SubView*>(&node))
        for (std::size_t i = 0; i < view->GetChildCount(); ++i) Collect(*view->GetChild(i), left, found);
}

std::vector<UI_Node*> NodesWithText(UI_MultiColumnTreeRow const& row) {
    std::vector<std::pair<float, UI_Node*>> found;
    // The parent of the first cell's view is the start, so that the other cells are reached too. A
    // row without that view gives an empty list.
    if (Ptr<UI_SubView> const cell = row.GetCellView(0)) Collect(*cell->UI_GetParentNode(), 0, found);
    // Nodes at the same position keep the order in which the walk met them, so the joined text
    // does not change from run to run.
    std::stable_sort(found.begin(), found.end(), [](auto const& a, auto const& b) { return a.first < b.first; });
    std::vector<UI_Node*> nodes;
    for (auto const& [left, node] : found) nodes.push_back(node);
    return nodes;
}
}  // namespace

// Searches depth first and returns the first tree, or null if the view holds none.
BatchUI* FindQueueTree(UI_SubView& view) {
    if (auto* const tree = dynamic_cast<BatchUI*>(&view)) return tree;
    for (std::size_t i = 0; i < view.GetChildCount(); ++i)
        if (auto* const child = dynamic_cast<UI_SubView*>(view.GetChild(i)))
            if (auto* const tree = FindQueueTree(*child)) return tree;
    return nullptr;
}

EncoderHost::IPresetRef SystemPreset(std::u16string const& name) {
    // Goes through the formats in their order, so if two of them have a preset of this name, the
    // earlier one is used.
    for (auto const& format : EncoderHost::GetExporters())
        for (auto const& preset : EncoderHost::InstantiatePresetManager(format)->GetSystemPresets())
            if (preset.GetPresetName(true) == name) return preset.GetPreset();
    throw std::runtime_error("no such preset: " + UTF16to8(name));
}

UI_Node& NodeInRow(UI_MultiColumnTreeRow const& row, std::string const& text) {
    // The whole text must match, not a part of it. If it occurs twice in the row, the left one is
    // taken.
    for (UI_Node* const node : NodesWithText(row))
        if (TextOf(*node) == text) return *node;
    throw std::runtime_error("the row does not say " + text);
}

std::string TextOfRow(UI_MultiColumnTreeRow const& row) {
    std::vector<std::string> texts;
    for (UI_Node* const node : NodesWithText(row)) texts.push_back(TextOf(*node));
    return boost::algorithm::join(texts, " | ");
}

// The pointer does not own the tree, so it must be fetched again once a restart has replaced the
// panel.
void QueueRows::FindTree() { mTree = FindQueueTree(*OpenPanel(sPanelTabType_Queue.c_str())); }

QueueRows::Source QueueRows::Add(std::string const& file, std::vector<std::u16string> const& presets, bool open) {
    return Add(RWTBatch::CreateMediaSource(UTF8to16(file), {}, {}, {}), presets, open);
}

QueueRows::Source QueueRows::Add(Ref<RWTBatch::IMediaSource> source, std::vector<std::u16string> const& presets,
                                 bool open) {
    Source group;
    if (!ZKL::ResultSucceeded(RWTBatch::BatchFactory::CreateBatchItemGr(source, group)))
        throw std::runtime_error("cannot read " + UTF16to8(source->GetFullPath()));
    for (auto const& name : presets) {
        auto const preset = SystemPreset(name);
        // The preset names its exporter by file type and class, and the output needs both the
        // exporter and the preset.
        auto const format = EncoderHost::FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
        group->AddItem(RWTBatch::BatchFactory::CreateBatchItem(group, format, {}, preset));
    }
    // Outputs and open state are set before the group joins the batch, so it arrives there
    // complete. The events must run afterwards, to let the panel make the rows that RowOf looks
    // for.
    group->SetOpenState(open);
    RWTBatch::GetBatchInstance()->AddItemGroup(group);
    qelui::testhelp::RunEvents();
    return group;
}

QueueRows::Row QueueRows::RowOf(Source const& source) {
    // The group itself is compared and not its path, so the same file added twice has two rows
    // that can be told apart.
    for (auto const& row : mTree->GetTopLevelRows())
        if (auto* const found = dynamic_cast<BatchUIItemFolderGroup*>(row.get()); found->GetBatchGrpRef() == source)
            return found;
    return nullptr;
}

QueueRows::Row QueueRows::RowOf(Output const& output) {
    // Looks only among the children of the source's row, which therefore must be in the tree
    // already. Children of another kind are passed over, and the result is null if none belongs to
    // the output.
    for (auto const& row : RowOf(output->GetItemGroup())->GetChildRows())
        if (auto* const found = dynamic_cast<BatchUIItemFolderGroup*>(row.get());
            found && found->GetBatchItemRef() == output)
            return found;
    return nullptr;
}

std::string QueueRows::ToolTip(Row const& row, std::string const& text) {
    // Text that is not in the row makes NodeInRow throw, so a wrong expectation ends the test with
    // a message.
    return UTF16to8(NodeInRow(*row, text).UI_GetToolTip());
}

void QueueRows::Click(Row const& row, std::string const& text) { qelui::testhelp::User::Click(NodeInRow(*row, text)); }
