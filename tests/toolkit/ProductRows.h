/*
 * Builds trees with the layout of two product lists and the rows to fill them. A row makes its
 * nodes at construction but places them only in InsertViews, as their sizes come from the cells.
 * ProductTree calls that whenever a row becomes visible, so the nodes are members and the same
 * ones are put in again each time. The rows expect a tree with the matching columns.
 */
#pragma once

#include <algorithm>
#include <vector>

#include "platform/core/qelcore/Text.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Theme.h"

// Rows as heavy as those of the preset browser and of the queue, for benchmarks, pictures and tests with live controls.
namespace productrows {

using namespace qelui::controls;
using qelui::ui::UI_Node, qelui::ui::UI_SubView;

struct ProductRow : UI_MultiColumnTreeRow {
    virtual void InsertViews(UI_MultiColumnTree&) = 0;

protected:
    void Put(unsigned position, std::vector<Ptr<UI_Node>> const& views) {
        Ptr<UI_SubView> const cell = GetCellView(position);
        for (auto const& view : views) cell->ChildPushBack(view);
    }
    Ptr<UI_StaticText> MakeText(UTF16String const& value) {
        Ptr<UI_StaticText> const text = new UI_StaticText;
        text->SetValue(value);
        text->UI_SetLayoutBinding(qelui::ui::kFollowWidth);
        text->SetTextTruncation(kCutEnd);
        return text;
    }
};

// Eight nodes, nothing to click.
struct PresetRow : ProductRow {
    PresetRow(std::vector<UTF16String> const& values, bool isGroup) {
        icon->UI_SetLocalRectF({6, 2, 16, 16});
        name->UI_SetLocalRectF({0, 0, 100, 20});
        name->ChildPushBack(icon);
        for (UTF16String const& value : values) texts.push_back(MakeText(value));
        // The icon covers 6 to 22, hence the text of a preset starts at 25; that of a group starts
        // at 5.
        texts[0]->UI_SetLocalRectF({isGroup ? 5.f : 25.f, 0, 75, 20});
        name->ChildPushBack(texts[0]);
        if (isGroup) texts[0]->SetFontStyleName("Bold");
    }
    void InsertViews(UI_MultiColumnTree&) override {
        // One cell for each value, so there may be no more values than columns; the six of
        // PresetTexts fit the six of MakePresetTree.
        for (unsigned position = 0; position < texts.size(); ++position) {
            RectF const cell = GetCellView(position)->UI_GetLocalRectF();
            // The first cell takes the whole name view, since texts[0] already lies in it; the
            // other texts go into their cells themselves.
            Ptr<UI_Node> const view = position == 0 ? Ptr<UI_Node>(name) : texts[position];
            // A margin of 4 on both sides: a cell 70 wide gives a view 62 wide. A cell narrower
            // than 8 gives 0 and not a negative width.
            view->UI_SetLocalRectF({4, 0, std::max(cell.width - 8, 0.f), cell.height});
            Put(position, {view});
        }
    }

    Ptr<UI_SubView> name = new UI_SubView;
    Ptr<UI_StaticImage> icon = new UI_StaticImage;
    std::vector<Ptr<UI_StaticText>> texts;
};

// Spans all columns: a name at the left, its state at the right.
struct SourceRow : ProductRow {
    explicit SourceRow(UTF16String const& value) : name(MakeText(value)) {
        name->SetFontStyleName("Bold");
        SetBackgroundColor(qelui::ui::GetColor(qelui::ui::kButtonColor));
        line->ChildPushBack(name);
    }
    void InsertViews(UI_MultiColumnTree& tree) override {
        // The line goes into the node above the cells, since a view in a cell would be tied to one
        // column.
        auto* const row = static_cast<UI_SubView*>(GetCellView(0)->UI_GetParentNode());
        RectF const cell = GetCellView(0)->UI_GetLocalRectF(true);
        // Starts at 17 and ends 5 before the right edge of the tree: a tree 800 wide gives 778,
        // and 17 + 778 = 795. The minimum of 190 leaves the name at least 20 after its 170 are
        // taken off.
        line->UI_SetLocalRectF({17, cell.y, std::max(tree.UI_GetLocalRectF().width - 22, 190.f), cell.height});
        name->UI_SetLocalRectF({24, 0, line->UI_GetLocalRectF().width - 170, cell.height});
        row->ChildPushBack(line);
    }

    Ptr<UI_SubView> line = new UI_SubView;
    Ptr<UI_StaticText> name;
};

// Fourteen nodes, seven of them controls.
struct OutputRow : ProductRow {
    OutputRow(UTF16String const& format, UTF16String const& preset, UTF16String const& file)
        : state(MakeText(u"Ready")) {
        for (auto& popup : {presetPopup, formatPopup, destinationPopup}) {
            popup->AddItem(u"One");
            popup->AddItem(u"Another");
            popup->SetValue(0);
            // The popups end at 5 + 19 = 24, and the links beside them start at 29.
            popup->UI_SetLocalRectF({5, 3, 19, 16});
        }
        destinationPopup->UI_Show(false);
        presetLink->SetText(preset);
        formatLink->SetText(format);
        fileLink->SetText(file);
        statusLink->SetText(u"Done");
        presetView->ChildPushBack(presetPopup);
        presetView->ChildPushBack(presetLink);
        formatView->ChildPushBack(formatPopup);
        formatView->ChildPushBack(formatLink);
        statusView->ChildPushBack(statusLink);
        statusView->ChildPushBack(statusIcon);
        // The state, the progress bar and this view share cell 4; with the other two hidden, a new
        // row shows just Ready there.
        statusView->UI_Show(false);
        progress->UI_Show(false);
    }
    // Uses cells 1 to 4 and leaves cell 0 empty, so the tree needs at least five columns, as
    // MakeQueueTree has.
    void InsertViews(UI_MultiColumnTree&) override {
        auto const width = [&](unsigned position) { return GetCellView(position)->UI_GetLocalRectF().width; };
        float const height = GetCellView(1)->UI_GetLocalRectF().height;
        formatView->UI_SetLocalRectF({0, 0, width(1), height});
        // As wide as its text asks for, but ending at least 5 before the right edge of the cell:
        // in a cell 137 wide the link gets up to 103 from 29 on, which ends at 132.
        formatLink->UI_SetLocalRectF(
            {29, 0, std::min(width(1) - 34, formatLink->UI_GetRecommendedSize().width), height});
        presetView->UI_SetLocalRectF({0, 0, width(2), height});
        presetLink->UI_SetLocalRectF(
            {29, 0, std::min(width(2) - 34, presetLink->UI_GetRecommendedSize().width), height});
        fileLink->UI_SetLocalRectF({5, 0, std::min(width(3) - 10, fileLink->UI_GetRecommendedSize().width), height});
        progress->UI_SetLocalRectF({5, 6, width(4) - 10, 8});
        state->UI_SetLocalRectF({5, 0, width(4) - 10, height});
        statusView->UI_SetLocalRectF({0, 0, width(4), height});
        statusLink->UI_SetLocalRectF({25, 0, 80, height});
        statusIcon->UI_SetLocalRectF({5, 2, 16, 16});
        Put(1, {formatView});
        Put(2, {presetView});
        Put(3, {fileLink, destinationPopup});
        Put(4, {progress, state, statusView});
    }

    Ptr<UI_SubView> presetView = new UI_SubView, formatView = new UI_SubView, statusView = new UI_SubView;
    Ptr<UI_Popup> presetPopup = new UI_Popup, formatPopup = new UI_Popup, destinationPopup = new UI_Popup;
    Ptr<UI_HotTextButton> presetLink = new UI_HotTextButton, formatLink = new UI_HotTextButton;
    Ptr<UI_HotTextButton> fileLink = new UI_HotTextButton, statusLink = new UI_HotTextButton;
    Ptr<UI_ProgressBar> progress = new UI_ProgressBar;
    Ptr<UI_StaticText> state;
    Ptr<UI_StaticImage> statusIcon = new UI_StaticImage;
};

// A tree with a header whose rows put their views into the cells when they come on the screen.
struct ProductTree {
    explicit ProductTree(std::vector<std::pair<UTF16String, float>> const& columns)
        : tree(new UI_MultiColumnTree(unsigned(columns.size()), 21)), header(new UI_MultiColumnTreeHeaderRow(*tree)) {
        for (unsigned position = 0; position < columns.size(); ++position) {
            // The header counts its columns from 1, the tree from 0.
            header->SetColumnName(position + 1, columns[position].first);
            tree->SetColumnWidth(position, columns[position].second);
        }
        tree->SetSupportMultipleSelections(true);
        // The callback keeps a plain pointer: a Ptr in a function that the tree itself holds would
        // be a circle of owners. It does not use this, so it does not depend on where the
        // ProductTree lies.
        tree->SetRowVisibilityChangedCallback([shown = tree.get()](Row row) {
            // The cast is unchecked, so every row put into this tree must be a ProductRow. A row
            // that goes out of sight is left as it is.
            if (shown->IsRowVisible(row)) static_cast<ProductRow&>(*row).InsertViews(*shown);
        });
    }

    // Must stand before the header, which is built from it.
    Ptr<UI_MultiColumnTree> tree;
    Ptr<UI_MultiColumnTreeHeaderRow> header;
};

inline std::vector<UTF16String> PresetTexts(int number) {
    UTF16String const text = qelcore::utility::NumberToString(number);
    return {u"Match Source - High bitrate " + text,         u"H.264", u"1920 x 1080", u"25 fps", u"10 Mbps",
            u"What this preset is good for, number " + text};
}
inline ProductTree MakePresetTree() {
    return ProductTree({{u"Preset Name ", 285},
                        {u"Format ", 70},
                        {u"Frame Size ", 90},
                        {u"Frame Rate ", 75},
                        {u"Target Rate ", 75},
                        {u"Comment ", 300}});
}
inline ProductTree MakeQueueTree() {
    return ProductTree({{u"", 15}, {u"Format ", 137}, {u"Preset ", 263}, {u"Output File ", 273}, {u"Status ", 136}});
}

}  // namespace productrows
