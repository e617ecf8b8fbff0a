#include "platform/services/tethrixui/Pickers.h"

#include <algorithm>
#include <map>

#include "platform/core/qelcore/Localizer.h"
#include "platform/media/ML/ImportableFileTypes.h"
#include "platform/services/RWTTXClient/RWTTXClient.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace tethrixui {
using namespace qelui::controls;
using qelcore::ZString;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using Sources = std::list<tethrix::SourceInfo>;

namespace {
constexpr char const* kFolder = "Folder";

class SourceRow : public UI_MultiColumnTreeRow {
public:
    explicit SourceRow(tethrix::SourceInfo const& rowSource) : source(rowSource) { SetSelectable(!IsEmpty()); }
    bool IsEmpty() const { return !source.hasVideo && !source.hasAudio; }
    UTF16String GetAccessibleName() const override { return source.displayName; }

    tethrix::SourceInfo const source;
};

void DrawRow(qelui::sketchling::Sketchling* context, Row const& row, RectF const& cell) {
    auto const& sourceRow = static_cast<SourceRow const&>(*row);
    auto* const supplier = context->GetSupplier();
    auto const colour = sourceRow.IsEmpty() ? qelui::ui::kDisabledTextColor : qelui::ui::kTextColor;
    auto const brush = supplier->MakeBrush(qelui::ui::GetColor(colour));
    auto const font = supplier->MakeFont(qelui::ui::GetFontName(0), qelui::ui::GetFontSize(0));
    constexpr float kAround = 6, kAboveBottom = 4;
    context->GetSurface()->DrawText(sourceRow.source.displayName, brush.get(), font.get(),
                                    PointF{cell.x + kAround, cell.y + cell.height - kAboveBottom},
                                    cell.width - 2 * kAround);
}

// Its one column is as wide as the tree.
class SourceTree : public UI_MultiColumnTree {
public:
    using UI_MultiColumnTree::UI_MultiColumnTree;
    void LayoutRows() override {
        UI_MultiColumnTree::LayoutRows();
        if (float const width = GetRowsArea().width; GetColumnWidth(0) != width) SetColumnWidth(0, width);
    }
};

class PickerDialog : public qelui::ui::UI_ArchivedDialog {
public:
    PickerDialog(tethrix::ServerInfo const& server, UI_Node* owner, Sources const& sources, Guid const& preselected)
        : UI_ArchivedDialog(qelui::ui::UI_NodeManager::Get()->GetResourceManager(), "ChooseItemsFromProjectDialog",
                            server.name, owner, MakeTree),
          mTree(GetTypedControlForID<UI_MultiColumnTree>("ChooseItemsTree")) {
        SetCancelButton(GetTypedControlForID<UI_TextButton>("CancelButton"));
        SetOkButton(GetTypedControlForID<UI_TextButton>("ImportButton"));
        mTree->SetSupportMultipleSelections(true);
        mTree->SetDrawCellOfRowCallback(
            [](auto* context, Row const& row, unsigned, RectF const& cell) { DrawRow(context, row, cell); });
        Rows rows;
        for (tethrix::SourceInfo const& source : sources) rows.push_back(new SourceRow(source));
        mTree->SetTopLevelRows(rows);
        for (Row const& row : rows)
            if (static_cast<SourceRow&>(*row).source.contentGuid == preselected) mTree->SelectRow(row, true);
    }

    Sources GetChosen() const {
        Sources chosen;
        for (Row const& row : mTree->GetSelectedRowsSortByRowIndex())
            chosen.push_back(static_cast<SourceRow&>(*row).source);
        return chosen;
    }

private:
    static Ptr<UI_Node> MakeTree(UTF16String const& kind) {
        constexpr float kRowHeight = 20;
        return kind == u"ProjectItemMultiColumnTree" ? new SourceTree(1, kRowHeight) : nullptr;
    }

    UI_MultiColumnTree* const mTree;
};
}  // namespace

void ImportTethrixOneSource(tethrix::ServerInfo const& server, tethrix::ConnectFunction const& connect, UI_Node* owner,
                            PropList* settings, Sources& chosen) {
    UTF16String extensions;
    for (char16_t const* const extension : ML::ImportableFileTypeUtils::GetFennickProjectExtensions())
        (extensions += extension) += u';';
    qelui::dialogs::OS_FileOpenDialog dialog(owner, {{server.name, extensions}}, 0, false);
    dialog.SetTitle(server.name);
    UTF8String folder;
    dialog.SetStartFolder(settings->GetStringValue(kFolder, folder) ? UTF8to16(folder) : Dir::UserDocsDir().FullPath());
    if (dialog.RunModal() != 1 || dialog.GetFiles().empty()) return;
    File const project = dialog.GetFiles().front();
    settings->SetStringValue(kFolder, UTF16to8(project.Parent().FullPath()));
    SelectSourcesFromProject(server, connect, owner, project, settings, chosen, {});
}

void SelectSourcesFromProject(tethrix::ServerInfo const& server, tethrix::ConnectFunction const& connect,
                              UI_Node* owner, File const& project, PropList*, Sources& chosen,
                              Guid const& preselected) {
    struct Answer {
        Result result = ZKL::kResult_Failed;
        Sources sources;
    };
    auto const answer = std::make_shared<Answer>();
    bool const waited = qelui::utility::WaitForWork(
        [=] { answer->result = RWTTXClient::GetTopLevelSourcesFromProject(connect, project, answer->sources); });
    if (!waited) return;
    if (!ZKL::ResultSucceeded(answer->result))
        return qelui::dialogs::messagebox::ShowStop(
            owner, ZString("$$$/RWT/Frontend/TethrixOne/Title=Tethrix Error"),
            ZString("$$$/RWT/TXClient/ProjectUnreadable=The project @0 could not be read.", {project.Name()}));
    Ptr<PickerDialog> const dialog = new PickerDialog(server, owner, answer->sources, preselected);
    if (dialog->RunModal() == 1) chosen = dialog->GetChosen();
}

UTF16String GetDragAndDropType() { return u"RWT_TethrixOneClip"; }

// "TXSource://local@/films/trailer.mlt/9228B6F1-E900-4AE9-8591-3CD674DBAE98" in each line.
void ParseAndImportTethrixOneClipData(
    std::string const& clipData,
    std::function<void(File const& project, std::list<Guid> const& sequences)> const& import) {
    constexpr std::size_t kLongest = 1'000'000, kMostLines = 1000;
    constexpr std::u16string_view kBeginning = u"TXSource://";
    if (clipData.size() > kLongest) return;
    std::vector<std::pair<UTF16String, std::list<Guid>>> projects;
    qelcore::utility::Tokenizer lines(UTF8to16(clipData), u"\n");
    for (std::size_t count = 0; !lines.AtEnd() && count < kMostLines; ++count) {
        UTF16String line = lines.NextToken();
        if (line.ends_with(u'\r')) line.pop_back();
        std::size_t const at = line.find(u'@'), slash = line.rfind(u'/');
        if (!line.starts_with(kBeginning) || at == line.npos || slash <= at + 1) continue;
        UTF16String const path = line.substr(at + 1, slash - at - 1);
        Guid const id = Guid::StringToGUID(std::u16string_view(line).substr(slash + 1));
        if (!path.starts_with(u'/') || id == Guid()) continue;
        auto place = std::ranges::find(projects, path, &std::pair<UTF16String, std::list<Guid>>::first);
        if (place == projects.end()) place = projects.insert(place, {path, {}});
        if (std::ranges::find(place->second, id) == place->second.end()) place->second.push_back(id);
    }
    for (auto const& [path, ids] : projects) import(File(path), ids);
}
}  // namespace tethrixui
