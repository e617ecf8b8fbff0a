#pragma once

#include <string>
#include <vector>

#include "frontend/src/Queue/QueueRow.h"
#include "platform/encoding/RWTBatch/MediaSource.h"
#include "tests/support/SessionFixture.h"

// All that stands in a row of any tree: "H.264 | Phone | /tmp/clip.mp4 | Ready". A bar is "[37%]".
std::string TextOfRow(qelui::controls::UI_MultiColumnTreeRow const& row);
// The part of the row that shows this text.
UI_Node& NodeInRow(qelui::controls::UI_MultiColumnTreeRow const& row, std::string const& text);

RWT::Frontend::BatchUI* FindQueueTree(UI_SubView& panel);

// Throws when there is none of that name.
EncoderHost::IPresetRef SystemPreset(std::u16string const& name);

// The rows of the queue panel, read as the user reads them.
class QueueRows : public SessionFixture {
protected:
    using Source = RWTBatch::IBatchItemGroupRef;
    using Output = RWTBatch::IBatchItemRef;
    using Row = Ptr<RWT::Frontend::BatchUIItemFolderGroup>;

    QueueRows() { FindTree(); }
    // After a restart.
    void FindTree();

    RWT::Frontend::BatchUI& Tree() { return *mTree; }
    // A source in the queue, with one output for each system preset.
    Source Add(std::string const& file, std::vector<std::u16string> const& presets = {u"Phone"}, bool open = true);
    Source Add(Ref<RWTBatch::IMediaSource> source, std::vector<std::u16string> const& presets, bool open = true);
    Row RowOf(Source const& source);
    Row RowOf(Output const& output);

    std::string Text(Row const& row) { return TextOfRow(*row); }
    // What comes up over the part of the row that shows this text.
    std::string ToolTip(Row const& row, std::string const& text);
    void Click(Row const& row, std::string const& text);

    support::TempFolder mFolder;

private:
    RWT::Frontend::BatchUI* mTree;
};
