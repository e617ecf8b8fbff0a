// The queue under the user's hands: what the Edit menu, the buttons, the right mouse button and drags do to it, and
// undo takes back.
#include <gmock/gmock.h>

#include <QWidget>
#include <algorithm>
#include <boost/algorithm/string/join.hpp>
#include <filesystem>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <sstream>
#include <thread>
#include <tuple>

#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"
#include "frontend/src/Commands/Duplicate.h"
#include "frontend/src/Commands/OutputFolderChangedCmd.h"
#include "frontend/src/Commands/OutputNameChangedCmd.h"
#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/RemoveWatchFolderCmd.h"
#include "frontend/src/Commands/StitchClipChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"
#include "tests/support/HeldStep.h"

using namespace RWT::Frontend;
using namespace RWTBatch;
using qelcore::filesupport::FileStamp;
using RWT::foundation::CPreferences;
using testing::ElementsAre;
using testing::HasSubstr;
namespace messagebox = qelui::dialogs::messagebox;

// Fixture for changes to the queue by commands, buttons and drags. Sources are tiny films in
// mFolder. Queue and IDs read the state from the engine, and ShownIDs reads it from the rows, so a
// test can tell whether both agree after a step and after its undo.
class EditQueue : public QueueRows {
protected:
    EditQueue() {
        // With the warning on, each Edit.Remove would open a question. The test about removed
        // entries turns it on again for itself.
        CPreferences::GetInstance()->Set(RWT::foundation::sKeyWarnOnRemove, false);
        // Wide enough for places beside the links, where rows are dragged.
        qelui::native::GetWidget(Tree())->window()->resize(1600, 900);
        RunEvents();
    }

    // Gives the path of a film of 0.2 seconds at 10 frames per second, that is two frames, and
    // makes it at the first request. A file that is there already is left as it is, so one that a
    // test has overwritten with junk stays junk.
    std::string Film(std::string const& name) {
        std::string const path = mFolder / name;
        if (!std::filesystem::exists(path))
            std::filesystem::copy(support::MakeClip("tiny.mp4", {"-f", "lavfi", "-i", "testsrc2=d=0.2:s=64x36:r=10"}),
                                  path);
        return path;
    }
    Source AddFilm(std::string const& name, unsigned outputs = 1) {
        return Add(Film(name), std::vector<std::u16string>(outputs, u"Phone"));
    }
    // Replaces the selection. The press that brings the focus may select a row itself, so it has
    // to come before DeselectAllRows. The events at the end let those who follow the selection
    // catch up before a command is asked for.
    void Select(std::vector<Row> const& rows) {
        // In a long queue a link may lie where the panel is pressed.
        if (!Tree().UI_HasKeyboardFocus()) PressPanel(sPanelTabType_Queue.c_str());
        Tree().DeselectAllRows();
        for (Row const& row : rows) Tree().SelectRow(row, false);
        RunEvents();
    }

    // Commands name an output by the ids of its source and of itself.
    static ItemIDInfo ID(Output const& output) { return {output->GetItemGroup()->GetGuid(), output->GetGuid()}; }
    static std::string Name(UTF16String const& path) { return UTF16to8(File(path).GetTitle()); }
    // "a: a_1 a_2" for each source, as the engine has it.
    static std::string Queue() {
        std::vector<std::string> sources;
        // Both loops end at the first index for which the engine gives null.
        for (unsigned i = 0; Source const source = GetBatchInstance()->GetItemGroupAt(i); ++i) {
            sources.push_back(Name(source->GetSourcePath()) + ":");
            for (unsigned j = 0; Output const output = source->GetItemAt(j); ++j)
                sources.back() += " " + Name(output->GetOutputPath());
        }
        return boost::algorithm::join(sources, ", ");
    }
    // Each source is followed by its outputs, in the same flat order as in ShownIDs, so one
    // comparison of the two lists checks places and nesting alike.
    static std::vector<Guid> IDs() {
        std::vector<Guid> ids;
        for (unsigned i = 0; Source const source = GetBatchInstance()->GetItemGroupAt(i); ++i) {
            ids.push_back(source->GetGuid());
            for (unsigned j = 0; Output const output = source->GetItemAt(j); ++j) ids.push_back(output->GetGuid());
        }
        return ids;
    }
    // Without the files of a stitched clip.
    static std::vector<Row> OutputRows(qelui::controls::Row const& source) {
        std::vector<Row> rows;
        // A row that stands for a file of a stitched clip is no group row, so AsGroupRow gives
        // null and it is passed over.
        for (auto const& child : source->GetChildRows())
            if (Row const output = AsGroupRow(child)) rows.push_back(output);
        return rows;
    }
    // The rows hear of changes through events. Run these first when the engine was changed
    // directly, or the answer may be an old one.
    std::vector<Guid> ShownIDs() {
        std::vector<Guid> ids;
        for (auto const& source : Tree().GetTopLevelRows()) {
            ids.push_back(AsGroupRow(source)->GetBatchGrpRef()->GetGuid());
            for (Row const& output : OutputRows(source)) ids.push_back(output->GetBatchItemRef()->GetGuid());
        }
        return ids;
    }
    std::string UndoText() { return UTF16to8(AskCommand("Edit.Undo").text); }
};

// What the user does in any order, and what is encoded meanwhile.
class AnySteps : public EditQueue, private ZKL::Listener {
protected:
    // Sets up what the random steps draw from: good sources, a broken one, a stitched clip, a
    // watch folder and six presets. Then it listens to the encoder, so that each finished film can
    // be compared with the row that claims it.
    AnySteps() {
        for (char const* name : {"one", "two", "in"}) std::filesystem::create_directory(mFolder / name);
        for (char const* name : {"a.mp4", "b.mp4", "bad.mp4"}) AddFilm(name, 2);
        // The file is spoiled after its source has joined the queue, so the source stays there and
        // its encodes fail.
        support::WriteFile(mFolder / "bad.mp4", "no film any more");
        RWT::IngestGlue::StitchClip clip;
        for (char const* name : {"first.mp4", "last.mp4"}) clip.AddFile(UTF8to16(Film(name)), {}, {}, true, false);
        Add(CreateMediaSource(clip), {u"Phone", u"Phone"});
        CPreferences::GetInstance()->Set(RWT::foundation::sRemoveFilesOnExit, false);
        // The order counts, since some steps take just the first two: plain Phone, VP9, Phone with
        // a delivery folder, a JPEG sequence, and two that copy the sources, the second of which
        // also transcodes.
        for (char16_t const* name : {u"Phone", u"VP9 High Quality", u"Phone"}) mPresets.push_back(SystemPreset(name));
        // A copy, so that the delivery folder is not set on the system preset that others use.
        mPresets.back() = mPresets.back()->Copy(false);
        mPresets.back()->SetDeliveryFolder(UTF8to16(mFolder / "delivered"));
        mPresets.push_back(SystemPreset(u"JPEG Sequence"));
        for (bool const transcodes : {false, true}) {
            mPresets.push_back(SystemPreset(u"Phone")->Copy(false));
            mPresets.back()->SetIngestPreset(true);
            mPresets.back()->SetIngestSettings({UTF8to16(mFolder / "copies"), transcodes, u"Phone", u"H.264"});
        }
        Guid watched;
        std::ignore = RWT::RWTWatchFolder::CreateWatchFolderManager()->AddFolder(
            UTF8to16(mFolder / "in"), watched, EncoderHost::FindExporter(*mPresets[0]), {}, mPresets[0]);
        // Whatever is encoded from here on is recorded by ListenToMessage. Without that
        // ExpectTrueRows would find no film for a finished output.
        ZKL::StationUtils::AddListener(GetEncoder()->GetStationID(), this);
        // He agrees to everything.
        mHookBefore = qelui::dialogs::SetModalHook(
            [](qelui::dialogs::ModalRun& run) { return run.box ? std::optional(messagebox::kYes) : std::nullopt; });
    }
    // The listener has to leave before the maps are destroyed, or a late message would write into
    // them.
    ~AnySteps() override {
        qelui::dialogs::SetModalHook(mHookBefore);
        LeaveAllStations();
    }

    // How films are named.
    void ChoosePreferences() {
        // The name of the preset is appended half of the time. Counting up names and parallel
        // encoding are each on in two of three draws.
        CPreferences::GetInstance()->Set(RWT::foundation::sAppendPresetNameToFilename, Below(2) == 0);
        CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, Below(3) != 0);
        CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableParallelEncoding, Below(3) != 0);
    }

    // He quits, or it is killed and only has what it saved last.
    std::string RestartProgram() {
        // Gives a save that is still due the time to happen. After a kill the callers expect the
        // same queue as before, and that can only come from this file.
        mClock.Advance(std::chrono::seconds(4));
        std::string const file = UTF16to8(CPreferences::GetOr(RWT::foundation::sKeyBatchSaveLocation));
        std::string const saved = support::ReadFile(file);
        bool const isKilled = Below(2);
        // While somebody listens to what is finished at the last moment.
        GetEncoder()->Stop(false);
        // The encoder and its station belong to the run that ends. ListenAgain joins the station
        // of the next one.
        LeaveAllStations();
        Restart([&] {
            if (isKilled) support::WriteFile(file, saved);
        });
        ListenAgain();
        return isKilled ? ", kill" : ", restart";
    }
    // Tree and encoder are new after a restart, so the tree is looked up again and the station is
    // asked for anew.
    void ListenAgain() {
        FindTree();
        ZKL::StationUtils::AddListener(GetEncoder()->GetStationID(), this);
    }

    // A number from 0 to end - 1. `end` must not be zero, so callers check for empty lists first.
    // All choices come from this one generator, which is what lets a seed repeat a run.
    unsigned Below(std::size_t end) { return unsigned(mRandom() % end); }

    // Selects two entries and returns their outputs, or returns nothing when the queue is empty.
    // Callers may therefore use both [0] and [1]. The same row can be drawn twice, which also
    // tries the commands with a repeated entry.
    std::vector<Output> SelectSome() {
        std::vector<Row> rows;
        std::vector<Output> outputs;
        auto const& sources = Tree().GetTopLevelRows();
        if (sources.empty()) return {};
        std::vector<Row> const children = OutputRows(sources[Below(sources.size())]);
        bool const selectsSources = Below(2);
        for (unsigned i = 0; i < 2; ++i) {
            // Sources are drawn from the whole queue, but outputs from one source, as rows of
            // outputs are moved within their source.
            rows.push_back(selectsSources ? Row(AsGroupRow(sources[Below(sources.size())]))
                                          : children[Below(children.size())]);
            outputs.push_back(rows.back()->GetBatchItemRef());
        }
        Select(rows);
        return outputs;
    }

    // Drags the selection to a random opened row, near its upper or its lower edge, since that
    // decides whether it lands before or behind.
    void Drag() {
        // Finished outputs are dragged as files.
        auto const isDeleted = [](Output const& output) {
            return IsDone(output->GetStatus()) && !File(output->GetOutputPath()).Exists();
        };
        // With nothing selected there is nothing to drag. A finished output whose film is gone
        // begins no drag either, and User::DragRows would throw.
        if (Tree().GetSelectedRows().empty() || std::ranges::any_of(GetOutputs(), isDeleted)) return;
        auto const row = Tree().GetOpenedRow(Below(Tree().CountRows(true)));
        float const part = Below(2) ? 0.8f : 0.2f;
        // The drag begins on a selected row, so that has to be in view. Scrolling there may push
        // the target out of view, and then the drag ends without a drop.
        Tree().ScrollRowIntoView(Tree().GetSelectedRows().front());
        User::DragRows(Tree(), [&](User::Drag& drag) {
            RectF const cell = row->GetCellRect(0);
            PointF const point = Tree().ContentToTree({cell.x + 40, cell.y + part * cell.height});
            if (Tree().IsRowVisible(row)) drag.Drop(Tree(), point);
        });
        RunEvents();  // a stitched clip takes files after the drag
    }

    // A project with two sequences of one name.
    UTF16String WriteShow() {
        std::string const path = mFolder / "show.kdenlive";
        auto const sequence = [](std::string const& id) {
            return "<tractor id=\"{" + id + "}\"><property name=\"kdenlive:uuid\">{" + id +
                   "}</property><property name=\"kdenlive:clipname\">Cut</property><property "
                   "name=\"kdenlive:folderid\">-1</property><track producer=\"shots\"/></tractor>";
        };
        if (!std::filesystem::exists(path))
            support::WriteFile(path, R"(<mlt><profile width="64" height="36" sample_aspect_num="1"
                sample_aspect_den="1" frame_rate_num="10" frame_rate_den="1" progressive="1"/>
                <producer id="film" in="0" out="1"><property name="resource">)" +
                                         Film("shot.mp4") + R"(</property></producer>
                <playlist id="shots"><entry producer="film" in="0" out="1"/></playlist>)" +
                                         sequence("9228B6F1-E900-4AE9-8591-3CD674DBAE98") +
                                         sequence("11111111-2222-3333-4444-555555555555") + R"(<playlist id="main_bin">
                <entry producer="film"/></playlist></mlt>)");
        return UTF8to16(path);
    }

    // Takes a file out of a stitched clip, adds a stretch of one, or moves one.
    std::string ChangeClip() {
        // A queue without stitched clips is possible after removals, and then nothing is done.
        std::vector<Source> clips;
        for (unsigned i = 0; Source const source = GetBatchInstance()->GetItemGroupAt(i); ++i)
            if (source->IsStitchClip()) clips.push_back(source);
        if (clips.empty()) return "nothing";
        Source const source = clips[Below(clips.size())];
        // The change is made on a local clip, and the command is handed the whole result, so undo
        // and redo exchange clips instead of repeating single edits.
        RWT::IngestGlue::StitchClip clip = source->GetStitchClip();
        std::size_t const first = Below(clip.GetNumFiles()), second = Below(clip.GetNumFiles());
        // The films last 0.2 seconds, so these are the middle and the end of one.
        TickTime const middle{kTicksPerSecond / 10}, end{kTicksPerSecond / 5};
        // One draw in three moves a file. The others either remove or insert, and a clip with a
        // single file is not made empty.
        if (Below(3) == 0)
            std::ignore = clip.ReorderSources(first, {second}, clip);
        else if (clip.GetNumFiles() > 1 && Below(2))
            clip.RemoveFile(first);
        else
            clip.InsertFile(first, UTF8to16(Film("more.mp4")), Below(2) ? middle : kTime_Zero, Below(2) ? middle : end,
                            true, false);
        RWT::UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(source->GetGuid(), clip), nullptr);
        return "clip";
    }

    // Does one random thing and returns a word for it, which ends up in the trace of a failed run.
    // About 12 in 100 calls change a clip, 11 add a source, 8 go to the watch folder, and the
    // remaining 69 act on a selection. A step may turn out to do nothing, so the caller looks at
    // the undo history to see whether a command was recorded.
    std::string DoSomething() {
        if (Below(8) == 0) return ChangeClip();
        if (Below(8) == 0) {
            switch (Below(3)) {
                case 0: {
                    // The address is that of the project with the id of the sequence appended,
                    // which is how one of two sequences with equal names is chosen.
                    FileAssetContainer const sequence(u"TXSource://local@" + WriteShow() +
                                                          (Below(2) ? u"/9228B6F1-E900-4AE9-8591-3CD674DBAE98"
                                                                    : u"/11111111-2222-3333-4444-555555555555"),
                                                      kTime_Zero, kTime_Zero);
                    Frontend()->AddFilesToBatchWithPresets({sequence}, {mPresets[Below(2)]->GetUniqueID()});
                    return "add sequence";
                }
                case 1:
                    // The same file as a second source, so that two sources compete for the names
                    // of their films.
                    Frontend()->AddFilesToBatch(FilesToFileAssetContainers({UTF8to16(Film("a.mp4"))}));
                    return "add again";
                default:
                    // The counter is shared with FilmArrives and outlives a restart of the
                    // program, so each number names one film.
                    Frontend()->AddFilesToBatch(
                        FilesToFileAssetContainers({UTF8to16(Film(std::to_string(++mNumber) + ".mp4"))}));
                    return "add";
            }
        }
        if (Below(10) == 0) {
            auto const manager = RWT::RWTWatchFolder::CreateWatchFolderManager();
            // Once the watch folder has been removed this is null, and the step goes on to act on
            // a selection instead.
            if (auto const folder = manager->GetFolder(0u)) {
                if (Below(2)) {
                    AddWatchFolderOutputs({folder->GetGuid()}, {mPresets[1]->GetUniqueID()});
                    return "watch output";
                }
                RWT::UIUtils::ExecuteAndPostCmd(new RemoveWatchFolderCmd({folder->GetGuid()}), nullptr);
                return "unwatch";
            }
        }
        std::vector<Output> const outputs = SelectSome();
        if (outputs.empty()) return "nothing";
        std::vector<ItemIDInfo> const entries{ID(outputs[0]), ID(outputs[1])};
        EncoderHost::IPresetRef const preset = mPresets[Below(mPresets.size())];
        auto const format = EncoderHost::FindExporter(*preset);
        // Nine names are few enough for one to be chosen again while a file still lies there.
        UTF16String const path = UTF8to16(mFolder / ("named" + std::to_string(Below(9)) + ".mp4"));
        using RWT::UIUtils::ExecuteAndPostCmd;
        // The first six cases have one chance in eight each, and the commands at the end share
        // two.
        switch (Below(8)) {
            case 0: return Drag(), "move";
            case 1: return ExecuteAndPostCmd(new PresetChangeCmd(entries, preset, format), nullptr), "preset";
            case 2: return ExecuteAndPostCmd(new FormatChangeCmd(entries, format, {}), nullptr), "format";
            case 3: {
                // Asked whether the file may go that lies there, the user says yes.
                FileStamp const there = FileStamp::Of(path);
                if (there.Exists()) mMayGo[path] = there;
                ExecuteAndPostCmd(new OutputNameChangedCmd(entries[0], {path, path, there.Exists()}), nullptr);
                return "name";
            }
            case 4:
                ExecuteAndPostCmd(new OutputFolderChangedCmd(entries, UTF8to16(mFolder / (Below(2) ? "one" : "two"))),
                                  nullptr);
                return "folder";
            case 5:
                // Presets that come as a group are used in a third of these cases. The rest hand
                // over a single preset that may replace the selected output.
                if (Below(3) == 0) {
                    Frontend()->AddPresetsToSelection({mPresets[0]->GetUniqueID(), mPresets[1]->GetUniqueID()}, false,
                                                      false, Below(2));
                    return "preset group";
                }
                Frontend()->AddPresetsToSelection({mPresets[Below(2)]->GetUniqueID()}, false, true, false);
                return "replace";
            default: {
                char const* const commands[] = {"Edit.Duplicate", "Edit.Remove", "Edit.ResetStatus",
                                                "Edit.SkipSelection"};
                // The name is returned even if the command was disabled and did nothing.
                char const* const command = commands[Below(std::size(commands))];
                return RunCommand(command), command;
            }
        }
    }

    // One output that waits; the others are held back.
    void EncodeOne() {
        std::vector<Output> waiting = GetOutputs();
        std::erase_if(waiting, [](Output const& output) { return !Waits(output->GetStatus()); });
        if (waiting.empty()) return;
        // The chosen one is swapped to the back and taken off, so that what is left in `waiting`
        // are the others to hold back.
        std::swap(waiting[Below(waiting.size())], waiting.back());
        Output const one = waiting.back();
        waiting.pop_back();
        std::vector<ItemIDInfo> others;
        for (Output const& output : waiting) others.push_back(ID(output));
        // The hold lasts until the method returns, so the others are still kept out while the
        // encoder is stopped and the copies finish.
        ChangeStatusToSkipFromWaiting const hold(others);
        GetEncoder()->Start();
        // Done is not the only end: an output with a broken source fails, and that also ends the
        // wait.
        WaitFor([&] { return !Waits(one->GetStatus()) && !Encodes(one->GetStatus()); });
        GetEncoder()->Stop(true);
        WaitForCopies();
    }
    // All that wait, while the user goes on with `act`. In the end he may stop them.
    void EncodeAll(std::function<void()> const& act) {
        // At full speed these tiny films would be finished before `act` could get in between.
        testhelp::SetRealTime(true);
        GetEncoder()->Start();
        for (unsigned i = Below(4); i > 0; --i) {
            // The second half of the condition matters when nothing is left to encode, because
            // then no item would ever begin and the wait would not end.
            WaitFor([] { return GetEncoder()->IsEncodingItem() || !GetEncoder()->IsBusy(); });
            act();
        }
        if (Below(2)) GetEncoder()->Stop(true);
        WaitFor([] { return !GetEncoder()->IsBusy(); });
        testhelp::SetRealTime(false);
        WaitForCopies();
    }
    // Quits or kills the program while an output is being encoded, sometimes while the encoder is
    // paused. An empty queue is allowed, since the wait also ends when the encoder has nothing to
    // do.
    std::string RestartAmidEncode() {
        testhelp::SetRealTime(true);
        GetEncoder()->Start();
        WaitFor([] { return GetEncoder()->IsEncodingItem() || !GetEncoder()->IsBusy(); });
        if (Below(3) == 0) GetEncoder()->Pause();
        std::string const done = RestartProgram();
        testhelp::SetRealTime(false);
        return done + " amid an encode";
    }
    // Waits until every finished output that has a step after the encode is through with it.
    // Outputs that are not finished, or have no such step, do not hold it up.
    void WaitForCopies() {
        WaitFor([] {
            return std::ranges::all_of(GetOutputs(), [](Output const& output) {
                auto const copy = output->GetPostProcessItemAt(0);
                if (!IsDone(output->GetStatus()) || !copy) return true;
                // One that a restart has stopped stays so.
                auto const state = copy->GetProcessState();
                return state == RWT::PostProcess::kDone || state == RWT::PostProcess::kStopped;
            });
        });
    }

    // What has arrived there is encoded by itself.
    void LookIntoWatchFolder() {
        // Two looks with six seconds of the test clock between them, so that a file that has just
        // arrived is seen more than once. Afterwards no output may still be waiting to start by
        // itself.
        RWT::testhelp::LookIntoWatchFolders();
        mClock.Advance(std::chrono::seconds(6));
        RWT::testhelp::LookIntoWatchFolders();
        RunEvents();
        WaitFor([] {
            return !GetEncoder()->IsBusy() && std::ranges::none_of(GetOutputs(), [](Output const& output) {
                return output->GetStatus() == kStatus_Automatic;
            });
        });
    }
    // Perhaps while nobody watches.
    void FilmArrives() {
        // The folder stays on the disk when it is no longer watched, so the copy works either way.
        // A name that was used before would make copy_file throw.
        std::filesystem::copy_file(Film("a.mp4"), mFolder / ("in/" + std::to_string(++mNumber) + ".mp4"));
        LookIntoWatchFolder();
    }
    // Keeps the record that rows are checked against. The start of an encode stores how the output
    // looks then, and its end stores what the film shows, under the path of its first file.
    void ListenToMessage(ZKL::Message const& message) override {
        if (auto const* const begins = message.As<NewItemEncodeStartedMessage>())
            mBegun[begins->item->GetGuid()] = Describe(begins->item);
        auto const* const complete = message.As<EncodeCompleteMessage>();
        if (!complete) return;
        // A copy does not tell when it begins.
        auto const begun = mBegun.extract(complete->item->GetGuid());
        if (!IsDone(complete->item->GetStatus())) return;
        // All files of the output count as made here, which lets ExpectNothingLost tell films from
        // other files of the user.
        for (UTF16String const& file : complete->item->GetOutputFileList()) mMade.insert(file);
        std::string const film = Describe(complete->item);
        mFilms[complete->item->GetOutputFileList().front()] = film;
        // The settings must not have changed under a running encode, or the row would describe
        // something other than the film.
        if (begun) EXPECT_EQ(begun.mapped(), film);
    }

    // The user throws a film away, unless he has added it as a source.
    void DeleteFilm() {
        if (mFilms.empty()) return;
        UTF16String const path = std::next(mFilms.begin(), Below(mFilms.size()))->first;
        auto const isSource = [&](Output const& output) {
            // The name is looked for anywhere in the text, so a_1 is also found in a_10. The worst
            // that can come of it is that a film is spared.
            return FilesOf(output).find(Name(path)) != std::string::npos;
        };
        if (std::ranges::any_of(GetOutputs(), isSource)) return;
        std::filesystem::remove(UTF16to8(path));
        // Out of mFiles, or the next ExpectNothingLost would report it as lost. In mDeleted, so
        // that ExpectTrueRows accepts a finished row without its file.
        mFiles.erase(path);
        mDeleted.insert(path);
    }

    // In dialogs that are no commands, so undo leaves it as it is.
    void ChangeSettings() {
        if (Below(4) == 0) return ChoosePreferences();
        std::vector<Output> const outputs = SelectSome();
        // An output that is finished or being encoded is left alone, since its film would no
        // longer match its settings.
        if (outputs.empty() || !Waits(outputs[0]->GetStatus())) return;
        UTF16String const path = outputs[0]->GetOutputPath();
        if (FileStamp const there = FileStamp::Of(path); there.Exists() && Below(2)) {
            // He has chosen the same name once more, and agreed to lose the file.
            mMayGo[path] = there;
            outputs[0]->SetReplaceExisting(true);
            return;
        }
        if (Below(2)) {
            BatchItemInfo info = outputs[0]->GetItemInfo();
            info.rangeKind = kRange_Custom;
            // The range begins at zero and ends after 0.1 or 0.2 seconds, which is half of the
            // film or all of it.
            info.ranges[kRange_Custom] = {kTime_Zero, {kTicksPerSecond / (Below(2) ? 10 : 5)}};
            outputs[0]->SetItemInfo(info);
            return;
        }
        // The frame rate belongs to the source, so its row is selected. For some selections the
        // command is disabled, and then nothing is changed.
        Select({RowOf(outputs[0]->GetItemGroup())});
        if (!AskCommand("File.InterpretFootage").enabled) return;
        Answers answers;
        answers.Dialog([this](qelui::ui::UI_Dialog& dialog) {
            // The films have 10 frames per second, so either answer changes how they are read.
            User::Type(*dialog.GetNodeForID("assumeFrameRateNumericTextEdit"), Below(2) ? u"5" : u"20");
            User::Click(*dialog.GetNodeForID("okButton"));
        });
        RunCommand("File.InterpretFootage");
    }

    // The path of the source, followed by the title and the in point of each file in a stitched
    // clip. A plain source has no files in its clip, so the path alone remains.
    static std::string FilesOf(Output const& output) {
        std::string files = UTF16to8(output->GetItemGroup()->GetSourcePath());
        auto const clip = output->GetItemGroup()->GetStitchClip();
        for (std::size_t i = 0; i < clip.GetNumFiles(); ++i)
            files += " " + Name(clip.GetFilePath(i)) + "-" + std::to_string(clip.GetMarks(i).first.Seconds());
        return files;
    }

    // What a film of this output shows.
    static std::string Describe(Output const& output) {
        auto const footage = output->GetItemGroup()->GetFootageOverrideSettings();
        return UTF16to8(output->GetPreset()->GetUniqueID().AsString()) + " " + FilesOf(output) + " to " +
               std::to_string(output->GetItemInfo().GetRange().out.ticks) + " at " +
               std::to_string(footage ? footage->overriddenFrameRate.ticks : 0);
    }

    // Several clips may have copied the same file to the same place, so what that shows belongs to none of them alone.
    static void ExpectCopyOfEachFile(Output const& output) {
        // Sets, because a clip may hold the same file twice and there is still one copy, and
        // because the order of the copies does not matter.
        std::set<std::string> files, copies;
        auto const clip = output->GetItemGroup()->GetStitchClip();
        for (std::size_t i = 0; i < clip.GetNumFiles(); ++i) files.insert(Name(clip.GetFilePath(i)));
        // A plain source has no files in its clip, so the source itself is what must have been
        // copied.
        if (files.empty()) files.insert(Name(output->GetItemGroup()->GetSourcePath()));
        for (UTF16String const& copy : output->GetOutputFileList()) copies.insert(Name(copy));
        EXPECT_EQ(copies, files);
    }

    // All that undo has to bring back.
    static std::string WholeQueue() {
        std::ostringstream text;
        text << RWT::RWTWatchFolder::CreateWatchFolderManager()->GetCount() << " watched\n";
        for (Output const& output : GetOutputs()) {
            // The status now, what the last encode left behind, and the step that delivers the
            // film, which may be null.
            auto const [status, last, delivery] = output->GetEncodeState();
            text << FilesOf(output) << " " << UTF16to8(output->GetGuid().AsString()) << "\n  "
                 << UTF16to8(output->GetExporter()->GetDisplayName() + u" " + output->GetPreset()->GetName()) << " "
                 << UTF16to8(output->GetPreset()->GetDeliveryFolder()) << " " << UTF16to8(output->GetOutputPath())
                 << " " << UTF16to8(output->GetBaseOutputFilePath()) << "\n  " << status << " " << last.result << " "
                 << last.encodingTime << " " << UTF16to8(last.errorText + output->GetErrorText()) << " "
                 << last.writtenFiles.size() << " " << output->GetProgress() << " "
                 << (delivery ? int(delivery->GetProcessState()) : -1) << "\n";
        }
        return text.str();
    }

    // Nothing takes the place of a file that the user has, unless he said so.
    void ExpectNothingLost() {
        for (auto const& [path, stamp] : mFiles) {
            auto const leave = mMayGo.find(path);
            // He wants films to replace those of the same name, also where they are delivered.
            bool const isFilm = mMade.contains(path) || File(path).Parent().Name() == u"delivered";
            // With names counted up even a film of the same name has to stay. With that turned off
            // it may be replaced, and so it is not checked.
            if (isFilm && !CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath)) continue;
            // A changed or missing file is accepted if the leave was given for exactly this stamp.
            // A film that was written there since then has another stamp and is protected again.
            EXPECT_TRUE(FileStamp::Of(path) == stamp || (leave != mMayGo.end() && leave->second == stamp))
                << UTF16to8(path);
        }
        // Built anew, so that files that were replaced with leave are from now on known by their
        // new stamps.
        mFiles.clear();
        for (auto const& entry : std::filesystem::recursive_directory_iterator(mFolder.Path()))
            if (UTF16String const path = UTF8to16(entry.path().native()); entry.is_regular_file()) {
                mFiles[path] = FileStamp::Of(path);
                // The same source may be copied there again.
                if (entry.path().parent_path().filename() == "copies") mFiles[path].node = 0;
            }
    }

    // A film that a row calls done is there, and was made of the files and with the settings that the row shows.
    void ExpectTrueRows() {
        EXPECT_EQ(ShownIDs(), IDs());
        for (Output const& output : GetOutputs()) {
            if (output->GetStatus() == kStatus_Failed) EXPECT_NE(output->GetErrorText(), u"");
            if (!IsDone(output->GetStatus())) continue;
            auto const files = output->GetOutputFileList();
            ASSERT_FALSE(files.empty());
            // A finished row may outlive the film that the user deleted. If another file lies
            // there by now, the check goes on and has to find it correct.
            if (mDeleted.contains(files.front()) && !File(files.front()).Exists()) continue;
            // These outputs copy their sources, so there is no film with settings to compare, just
            // one copy for each file.
            if (output->IsExcludedFromFolderChange()) {
                ExpectCopyOfEachFile(output);
                continue;
            }
            auto const film = mFilms.find(files.front());
            // The ASSERT leaves this method and not the test, which is why the loops of the test
            // ask HasFailure.
            ASSERT_NE(film, mFilms.end()) << UTF16to8(output->GetOutputPath());
            EXPECT_EQ(film->second, Describe(output));
        }
    }

    // The one source of all random choices.
    std::mt19937 mRandom;
    // Lets time pass for saves and watch folders without real waiting.
    qelcore::testhelp::TestClock mClock;

private:
    qelui::dialogs::ModalHook mHookBefore;
    std::vector<EncoderHost::IPresetRef> mPresets;
    // The key is the path of the first file, so a film that is written over another also replaces
    // what is known of it.
    std::map<UTF16String, std::string> mFilms;  // what each shows
    std::map<Guid, std::string> mBegun;         // what each output has begun to encode
    // mFiles has the files at the last check, and mMayGo those that the user agreed to lose, with
    // their stamps at that moment.
    std::map<UTF16String, FileStamp> mFiles, mMayGo;
    // mMade has everything the encoder wrote, and mDeleted the films that DeleteFilm took away.
    std::set<UTF16String> mMade, mDeleted;
    int mNumber = 0;
};

// Undo and redo lead all the way back and forward, and each place of the history looks the same whenever it is reached.
// Only an encode changes that, and a dialog without a way back.
TEST_F(AnySteps, BackAndForward) {
    // With --gtest_shuffle and --gtest_repeat other things are done each time.
    int const seed = testing::UnitTest::GetInstance()->random_seed();
    // The seed appears with each failure, so the same run can be asked for again.
    SCOPED_TRACE("seed " + std::to_string(seed));
    mRandom.seed(unsigned(seed));
    ChoosePreferences();
    std::string done;
    // What is known of each place, and where we are.
    std::vector<std::optional<std::string>> history{WholeQueue()};
    std::size_t place = 0;
    // The events come first, since the rows follow the engine through them. A place that was seen
    // before has to look exactly the same, and one without an entry is accepted as it is and
    // remembered.
    auto const look = [&] {
        RunEvents();
        ExpectTrueRows();
        ExpectNothingLost();
        std::string const now = WholeQueue();
        EXPECT_EQ(history[place].value_or(now), now) << "place " << place << done;
        history[place] = now;
    };
    auto const walk = [&](char const* command) {
        // A disabled command has moved nothing, so `place` must not move either.
        if (!RunCommand(command)) return false;
        done += std::string(", ") + command;
        // The comparison needs string_view, because two pointers to equal text may differ. Adding
        // -1 to the unsigned `place` wraps around and so takes one off.
        place += command == std::string_view("Edit.Undo") ? -1 : 1;
        return true;
    };
    // False at the end of the history and also after a failure, so a loop over it stops in both
    // cases.
    auto const go = [&](char const* command) {
        if (!walk(command)) return false;
        look();
        return !HasFailure();
    };
    // Does a random thing and keeps `history` in step with the undo manager. When the deed that
    // could be undone next is still the same, nothing was recorded and the place stays.
    auto const act = [&] {
        auto const* const before = GetUndoManager()->CouldUndoDeed();
        done += ", " + DoSomething();
        if (GetUndoManager()->CouldUndoDeed() == before) return;
        // A new command cuts off what could have been redone. At place 2 of five entries,
        // resize(3) keeps 0 to 2, and the empty entry added behind them is number 3, the new
        // place.
        history.resize(++place);
        history.emplace_back();
    };
    // A film arrives, one output is encoded, all are encoded while the user goes on, or the
    // program is restarted in the middle.
    auto const encode = [&] {
        unsigned const kind = Below(4);
        done += kind == 0 ? ", arrive" : kind == 1 ? ", encode" : kind == 2 ? ", encode all [" : "";
        if (kind == 0) FilmArrives();
        if (kind == 1) EncodeOne();
        if (kind == 2) {
            // In between there is no look at the queue, since status and progress change at any
            // moment while the encoder runs.
            EncodeAll([&] {
                if (Below(6) == 0) {
                    done += " stop one";
                    return GetEncoder()->StopCurrentItem();
                }
                bool const pauses = Below(4) == 0;
                if (pauses) GetEncoder()->Pause();
                if (pauses) done += " pause";
                if (Below(2))
                    act();
                else
                    walk(Below(3) ? "Edit.Undo" : "Edit.Redo");
                // A pause has to be ended here, or the wait for the encoder in EncodeAll would not
                // finish.
                if (pauses) GetEncoder()->Start();
            });
            done += " ]";
        }
        if (kind == 3) {
            done += RestartAmidEncode();
            // The undo history does not outlive the program, so the present state becomes the
            // first and only place.
            place = 0;
        }
        // An encode changes how an output looks at other places too, so everything known is
        // forgotten. The number of places stays, as undo still leads there, except after a
        // restart.
        history.assign(kind == 3 ? 1 : history.size(), std::nullopt);
        look();
    };
    // Of twenty draws four undo, three redo, one encodes, one restarts or changes settings, and
    // eleven do something new.
    for (int step = 0; step < 60 && !HasFailure(); ++step) {
        if (Below(20) == 0) {
            DeleteFilm();
            done += ", delete";
        }
        unsigned const kind = Below(20);
        if (kind < 4) {
            go("Edit.Undo");
        } else if (kind < 7) {
            go("Edit.Redo");
        } else if (kind < 8) {
            encode();
        } else if (kind < 9 && Below(3) == 0) {
            // What has arrived is taken in beforehand, so that the queue does not change by itself
            // between the two texts that are compared.
            LookIntoWatchFolder();
            std::string const before = WholeQueue();
            done += RestartProgram();
            EXPECT_EQ(WholeQueue(), before) << done;
            history.assign(1, std::nullopt);
            place = 0;
            look();
        } else if (kind < 9) {
            ChangeSettings();
            done += ", settings";
            // The changes were no commands and stay at every place, so the old texts no longer
            // hold.
            history.assign(history.size(), std::nullopt);
            look();
        } else {
            act();
            look();
        }
    }
    // All the way back and forward twice. In the first round there is an encode halfway back, so
    // the places on both sides of it have to cope with new films.
    for (int round = 0; round < 2 && !HasFailure(); ++round) {
        while (go("Edit.Undo")) {
            if (place == history.size() / 2 && round == 0) encode();
        }
        while (go("Edit.Redo")) continue;
    }

    // The checks below would only add noise to an earlier failure, so the test ends here with the
    // list of steps.
    ASSERT_FALSE(HasFailure()) << done;

    // All of it is there again at the next start, also when the program was killed.
    LookIntoWatchFolder();
    std::string const last = WholeQueue();
    done += RestartProgram();
    LookIntoWatchFolder();
    EXPECT_EQ(WholeQueue(), last) << done;

    // And all that waits is made.
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    RunEvents();
    for (Output const& output : GetOutputs()) EXPECT_FALSE(Waits(output->GetStatus())) << done;
    WaitForCopies();
    ExpectTrueRows();
    ExpectNothingLost();
}

// With another preset, and over the first film, since names are not to be counted up.
TEST_F(EditQueue, AFilmThatWasWrittenOverIsNotDone) {
    // Otherwise the second film would get a name of its own and the first would stay intact.
    CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    Output const output = AddFilm("a.mp4")->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Select({RowOf(output)});
    Frontend()->AddPresetsToSelection({SystemPreset(u"High Quality")->GetUniqueID()}, false, true, false);
    // A new preset means that the existing film is not the one the row asks for.
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
    RunCommand("Edit.Redo");
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    RunCommand("Edit.Undo");
    // The film at this path is now the one made with High Quality, so the earlier preset has none
    // any more, although a file lies there.
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    RunCommand("Edit.Redo");
    // Redo leads back to the preset that the existing film was made with.
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
}

// What the user changes beside the commands stays when they are undone, and the film shows nothing of it.
TEST_F(EditQueue, AFilmThatWasMadeWithOtherSettingsIsNotDone) {
    auto const reset = [this](Output const&) { RunCommand("Edit.ResetStatus"); };
    auto const remove = [this](Output const&) { RunCommand("Edit.Remove"); };
    auto const rename = [this](Output const& output) {
        UTF16String const path = UTF8to16(mFolder / "named.mp4");
        RWT::UIUtils::ExecuteAndPostCmd(
            new OutputNameChangedCmd({output->GetItemGroup()->GetGuid(), output->GetGuid()}, {path, path}), nullptr);
    };
    // Takes the first 0.1 seconds of a film that lasts 0.2, so the existing film is too long.
    auto const cut = [](Output const& output) {
        BatchItemInfo info = output->GetItemInfo();
        info.rangeKind = kRange_Custom;
        info.ranges[kRange_Custom] = {kTime_Zero, {kTicksPerSecond / 10}};
        output->SetItemInfo(info);
    };
    // Set directly on the output, so the undo of the rename does not take it back.
    auto const takeOtherPreset = [](Output const& output) { output->SetPreset(SystemPreset(u"High Quality")); };
    auto const readSlower = [](Output const& output) {
        Ref<EncoderHost::FootageOverrideSettings> const footage(new EncoderHost::FootageOverrideSettings);
        footage->overrideFrameRate = true;
        // Half of the real frame rate, so the same two frames would last twice as long.
        footage->overriddenFrameRate = FrameRate::FromFraction(5, 1);
        output->GetItemGroup()->SetFootageOverrideSettings(footage);
    };
    using Step = std::function<void(Output const&)>;
    // Each pair has a command that can be undone and a change that undo knows nothing of. Removing
    // goes with a change to the source, which outlives the removed output.
    std::pair<Step, Step> const cases[] = {{reset, cut}, {rename, takeOtherPreset}, {remove, readSlower}};
    for (int number = 0; auto const& [step, change] : cases) {
        SCOPED_TRACE(number);
        // The second one keeps its source in the queue.
        Source const film = AddFilm(std::to_string(++number) + ".mp4", 2);
        Output const output = film->GetItemAt(0);
        ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
        // First the command is undone alone, which proves that this by itself gives the finished
        // status back. In the second round the change comes between, and the film no longer fits.
        for (bool const isChanged : {false, true}) {
            Select({RowOf(film->GetItemAt(0))});
            // The output is fetched again each time, because it may have been removed and put back
            // since.
            step(film->GetItemAt(0));
            if (isChanged) change(output);
            RunCommand("Edit.Undo");
            EXPECT_EQ(film->GetItemAt(0)->GetStatus(), isChanged ? kStatus_Ready : kStatus_Done);
        }
    }
}

// The user has deleted the film, since he wanted another one in its place.
TEST_F(EditQueue, AFilmThatWasDeletedIsNotTheNextOneOfItsName) {
    Output const output = AddFilm("a.mov")->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    std::filesystem::remove(UTF16to8(output->GetOutputPath()));
    Select({RowOf(output)});
    Frontend()->AddPresetsToSelection({SystemPreset(u"High Quality")->GetUniqueID()}, false, true, false);
    RunCommand("Edit.Undo");
    // No other film has been made yet, so the output still counts as finished even though its file
    // is gone.
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
    RunCommand("Edit.Redo");
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetPreset()->GetName(), u"Phone");
    // Now a film lies at the old path, but it was made with the other preset and must not be taken
    // for the one that was deleted.
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    RunCommand("Edit.Redo");
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
}

// The disk has another number for it now.
TEST_F(EditQueue, AFilmThatWasMovedAwayAndBackIsStillDone) {
    Output const output = AddFilm("a.mov")->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Select({RowOf(output)});
    RunCommand("Edit.ResetStatus");
    std::string const film = UTF16to8(output->GetOutputPath()), elsewhere = mFolder / "elsewhere.mp4";
    // Copying with -p keeps the time of change, and the size is the same, but the copy is another
    // file to the disk. Moving it back leaves the node number as the difference that must not
    // count.
    support::RunProgram({"cp", "-p", film, elsewhere});
    support::RunProgram({"mv", elsewhere, film});
    RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
}

// The film waits to be copied to another folder while its row is away. The new row hears of it.
TEST_F(EditQueue, ARemovedFilmIsDeliveredAllTheSame) {
    // A step that does not finish until `go` is opened. It belongs to the first film, so the
    // delivery of the second has to wait behind it.
    Ref<support::HeldStep> const before(new support::HeldStep);
    AddFilm("first.mp4")->GetItemAt(0)->AddPostProcessItem(before);
    Source const film = AddFilm("a.mp4");
    EncoderHost::IPresetRef const preset = SystemPreset(u"Phone")->Copy(false);
    preset->SetDeliveryFolder(UTF8to16(mFolder / "delivered"));
    film->GetItemAt(0)->SetPreset(preset);
    GetEncoder()->Start();
    // The film itself is finished at this point, while its delivery is still waiting.
    WaitFor([&] { return IsDone(film->GetItemAt(0)->GetStatus()); });
    Select({RowOf(film)});
    RunCommand("Edit.Remove");
    RunCommand("Edit.Undo");
    // With the rows away the user is asked all the same before he quits.
    Select({RowOf(GetBatchInstance()->GetItemGroupAt(1))});
    RunCommand("Edit.Remove");
    // Taken from the engine directly, so undo does not bring this source back. The queue is empty
    // now, but the delivery is still pending.
    GetBatchInstance()->RemoveItemGroupAt(0);
    int questions = 0;
    auto const hook = qelui::dialogs::SetModalHook([&](qelui::dialogs::ModalRun& run) {
        ++questions;
        // The answer no keeps the program running, and the count shows that there was exactly one
        // question.
        return run.box ? std::optional(messagebox::kNo) : std::nullopt;
    });
    EXPECT_FALSE(Session().MayEnd());
    qelui::dialogs::SetModalHook(hook);
    EXPECT_EQ(questions, 1);
    RunCommand("Edit.Undo");
    before->go.Open();
    // The other source is gone for good, so the restored one is now the first.
    Source const back = GetBatchInstance()->GetItemGroupAt(0);
    // The first row below an output shows its delivery. It was created after the wait had begun
    // and still has to learn of the end.
    WaitFor([&] { return TextOfRow(*RowOf(back->GetItemAt(0))->GetChildRow(0)).find("Done") != std::string::npos; });
}

// He agreed to lose the file that lay there, and no film that was made since.
TEST_F(EditQueue, ALeaveToReplaceAFileIsUsedOnce) {
    Output const output = AddFilm("a.mov")->GetItemAt(0);
    std::string const path = mFolder / "mine.mp4";
    support::WriteFile(path, "may go");
    Select({RowOf(output)});
    // The last value is the leave to replace the file that lies at this path.
    RWT::UIUtils::ExecuteAndPostCmd(new OutputNameChangedCmd(ID(output), {UTF8to16(path), UTF8to16(path), true}),
                                    nullptr);
    auto const usePreset = [&](char16_t const* name) {
        Select({RowOf(output)});
        Frontend()->AddPresetsToSelection({SystemPreset(name)->GetUniqueID()}, false, true, false);
    };
    usePreset(u"High Quality");
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // The leave was used here: the film has taken the place of the user's file and not a
    // counted-up name.
    ASSERT_EQ(output->GetOutputPath(), UTF8to16(path));
    std::string const film = support::ReadFile(path);
    EXPECT_TRUE(film != "may go");

    usePreset(u"Phone");
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // For the next encode that leave is spent, and the first film must survive although the output
    // still has the chosen name.
    EXPECT_TRUE(support::ReadFile(path) == film);
    // Back over both presets, to the state just after the rename, where the leave had been given.
    // It must not come to life again.
    for (int step = 0; step < 2; ++step) RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetStatus(), kStatus_Ready);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_TRUE(support::ReadFile(path) == film);
}

// Names are not to be counted up, so the next film is written over that of an output that was removed.
TEST_F(EditQueue, ARemovedFilmThatWasWrittenOverIsNotDone) {
    CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    Output const output = AddFilm("a.mov")->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Select({RowOf(output)});
    RunCommand("Edit.Remove");
    // Made from the same source with the same preset, so it asks for the same path as the removed
    // output.
    Source const other = AddFilm("a.mov");
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    ASSERT_EQ(other->GetItemAt(0)->GetOutputPath(), output->GetOutputPath());
    RunCommand("Edit.Undo");
    // The restored output is at the first place again, but the film at its path is that of the
    // other one, which alone may call itself finished.
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0)->GetStatus(), kStatus_Ready);
    EXPECT_EQ(other->GetItemAt(0)->GetStatus(), kStatus_Done);
}

// Neither has made anything, so the first film is still the one of this output.
TEST_F(EditQueue, UndoAndRedoOfAResetKnowWhatWasStoppedOrFailedSince) {
    auto const stop = [this] {
        GetEncoder()->Start();
        WaitFor([] { return GetEncoder()->IsEncodingItem(); });
        GetEncoder()->Stop(true);
    };
    auto const fail = [this] {
        // The source is deleted before the encode, which makes it fail without touching the film
        // that is already there.
        std::filesystem::remove(mFolder / "fails.mp4");
        ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    };
    std::tuple<char const*, std::function<void()>, BatchItemStatusType> const cases[] = {
        {"stopped.mp4", stop, kStatus_Stopped}, {"fails.mp4", fail, kStatus_Failed}};
    for (auto const& [name, encode, status] : cases) {
        SCOPED_TRACE(name);
        Output const output = AddFilm(name)->GetItemAt(0);
        ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
        Select({RowOf(output)});
        RunCommand("Edit.ResetStatus");
        encode();
        // ASSERT in a lambda leaves just the lambda, so the outcome of the step is checked here as
        // well.
        ASSERT_EQ(output->GetStatus(), status);
        // Undo goes back to the finished film, and redo to how the later attempt ended, not to a
        // plain waiting output. The second round makes sure that going back and forth loses
        // neither.
        for (int round = 0; round < 2; ++round) {
            RunCommand("Edit.Undo");
            EXPECT_EQ(output->GetStatus(), kStatus_Done);
            RunCommand("Edit.Redo");
            EXPECT_EQ(output->GetStatus(), status);
        }
    }
}

// Among several that were chosen together, some have the preset and the folder already.
TEST_F(EditQueue, UndoLeavesAloneWhatHadTheNewSettingsBefore) {
    std::filesystem::create_directory(mFolder / "one");
    Source const film = AddFilm("a.mp4", 2);
    Output const changed = film->GetItemAt(0), same = film->GetItemAt(1);
    std::vector<ItemIDInfo> const both{{film->GetGuid(), changed->GetGuid()}, {film->GetGuid(), same->GetGuid()}};
    UTF16String const folder = UTF8to16(mFolder / "one");
    EncoderHost::IPresetRef const preset = SystemPreset(u"High Quality");
    // Set directly, without a command, so for this output the two commands below change nothing.
    same->SetPreset(preset);
    same->SetOutputPath(folder + u"/b.mp4", false);
    using RWT::UIUtils::ExecuteAndPostCmd;
    // Both outputs are in each command, so its undo must know which of them it really changed.
    ExecuteAndPostCmd(new PresetChangeCmd(both, preset, same->GetExporter()), nullptr);
    ExecuteAndPostCmd(new OutputFolderChangedCmd(both, folder), nullptr);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    for (int step = 0; step < 2; ++step) {
        RunCommand("Edit.Undo");
        EXPECT_EQ(changed->GetStatus(), kStatus_Ready);
        // This output had the preset and the folder before, so its film stays valid while the
        // other one has to be made again.
        EXPECT_EQ(same->GetStatus(), kStatus_Done);
    }
}

// What comes by itself, or comes back, is no choice of the user's.
TEST_F(EditQueue, TheNextFilmGetsThePresetThatWasChosenLast) {
    // Adds a film the way the user does, without naming a preset, and tells which one it was
    // given. The new output is left selected for the next change of preset.
    auto const addByHand = [&](std::string const& name) {
        Frontend()->AddFilesToBatch(FilesToFileAssetContainers({UTF8to16(Film(name))}));
        Output const output = GetOutputs().back();
        Select({RowOf(output)});
        return output->GetPreset()->GetName();
    };
    addByHand("a.mp4");
    Frontend()->AddPresetsToSelection({SystemPreset(u"Phone")->GetUniqueID()}, false, true, false);
    EXPECT_EQ(addByHand("b.mp4"), u"Phone");
    // Stands for a source that came with its own preset, which must not become the one for later
    // films.
    Add(Film("watched.mp4"), {u"VP9 High Quality"});
    EXPECT_EQ(addByHand("c.mp4"), u"Phone");
    Frontend()->AddPresetsToSelection({SystemPreset(u"VP9 High Quality")->GetUniqueID()}, false, true, false);
    RunCommand("Edit.Remove");
    Select({RowOf(GetBatchInstance()->GetItemGroupAt(0))});
    // The third argument is false, so this adds an output to the first source. High Quality is now
    // the preset that was chosen last.
    Frontend()->AddPresetsToSelection({SystemPreset(u"High Quality")->GetUniqueID()}, false, false, false);
    // The first undo takes the added output away, the second brings the removed film back with its
    // VP9 preset.
    RunCommand("Edit.Undo");
    RunCommand("Edit.Undo");
    EXPECT_EQ(GetOutputs().back()->GetPreset()->GetName(), u"VP9 High Quality");
    // Neither the return of VP9 nor the undoing of High Quality counts as a choice, so the last
    // one made by hand holds.
    EXPECT_EQ(addByHand("d.mp4"), u"High Quality");
}

// The same in one drag: what is selected, where it is dropped, and what the queue is then.
TEST_F(EditQueue, RowsAreDragged) {
    for (char const* name : {"a.mp4", "b.mp4", "c.mp4"}) AddFilm(name, name[0] == 'b' ? 3 : 1);
    std::string const before = Queue();
    ASSERT_EQ(before, "a: a_1, b: b_1 b_2 b_3, c: c_1");
    // Sources move among sources, and outputs within their own. Outputs 3 and 4 on the upper half
    // of row 6 land behind b_3, which gives b_3 b_1 b_2. A drop in the middle of another source,
    // into another source, or back onto the same place does nothing, and neither does a mixture of
    // sources and outputs of others.
    struct {
        std::vector<int> selected;  // opened rows: a 0, its output 1, b 2 to 5, c 6 and 7
        int row;
        bool lowerHalf;
        char const* after;  // null: nothing moves, and there is nothing to undo
    } const cases[] = {
        {{2}, 0, false, "b: b_1 b_2 b_3, a: a_1, c: c_1"},
        {{0}, 7, true, "b: b_1 b_2 b_3, c: c_1, a: a_1"},
        {{0, 6}, 5, true, "b: b_1 b_2 b_3, a: a_1, c: c_1"},
        {{2, 3}, 0, false, "b: b_1 b_2 b_3, a: a_1, c: c_1"},
        {{0}, 3, true, nullptr},
        {{0, 4}, 7, true, nullptr},
        {{3}, 5, false, "a: a_1, b: b_2 b_1 b_3, c: c_1"},
        {{3, 4}, 6, false, "a: a_1, b: b_3 b_1 b_2, c: c_1"},
        {{5}, 2, true, "a: a_1, b: b_3 b_1 b_2, c: c_1"},
        {{3}, 7, true, nullptr},
        {{3}, 1, false, nullptr},
        {{1, 3}, 5, true, nullptr},
        {{0, 6}, 0, false, "a: a_1, c: c_1, b: b_1 b_2 b_3"},
        {{0}, 0, false, nullptr},
        {{2}, 5, true, nullptr},
        {{3, 4}, 4, false, nullptr},
    };
    std::string const undo = UndoText();
    for (auto const& [selected, target, lowerHalf, after] : cases) {
        std::vector<Row> rows;
        // The row numbers hold for each case, because the one before was undone or moved nothing.
        for (int row : selected) rows.push_back(AsGroupRow(Tree().GetOpenedRow(unsigned(row))));
        Select(rows);
        std::string const what = testing::PrintToString(selected) + " to " + std::to_string(target);
        User::DragRows(Tree(), [&, target = target, lowerHalf = lowerHalf](User::Drag& drag) {
            RectF const cell = Tree().GetOpenedRow(unsigned(target))->GetCellRect(0);
            // 40 beside the left edge keeps clear of the link in the row. 0.2 and 0.8 of the
            // height lie in the upper and the lower half.
            PointF const point = Tree().ContentToTree({cell.x + 40, cell.y + cell.height * (lowerHalf ? 0.8f : 0.2f)});
            drag.Drop(Tree(), point);
        });
        EXPECT_EQ(Queue(), after ? after : before) << what;
        if (!after) {
            // The last deed is still the earlier one, so no empty step was recorded.
            EXPECT_EQ(UndoText(), undo) << what;
            continue;
        }
        // A source that is selected together with its own output is one item, because the output
        // goes along with it. Rows 2 and 3 therefore count as one, and rows 3 and 4 as two.
        bool const isOne = rows.size() == 1 || rows[1]->GetParentRow() == rows[0];
        EXPECT_EQ(UndoText(), isOne ? "Undo Move Queue Item" : "Undo Move Queue Items") << what;
        RunCommand("Edit.Undo");
        EXPECT_EQ(Queue(), before) << what;
    }
}

TEST_F(EditQueue, FinishedOutputsLeaveAsFiles) {
    Source const done = AddFilm("done.mp4"), waits = AddFilm("waits.mp4");
    // Skipped, so that the queue leaves it out and it has no film to carry.
    waits->GetItemAt(0)->SetStatus(kStatus_Skipped);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // Starts a drag, reads the list of files from what it carries, and lets it end without a drop.
    // The result is empty if there is no such list.
    auto const carried = [&](std::vector<Row> const& rows) {
        Select(rows);
        std::string files;
        User::DragRows(Tree(), [&](User::Drag& drag) {
            auto const found = drag.data.GetContent().find(qelui::datatransfer::kFilesType);
            if (found != drag.data.GetContent().end()) files = found->second;
        });
        return files;
    };
    std::string const path = UTF16to8(done->GetItemAt(0)->GetOutputPath());
    // Both rows are selected, but just the finished one contributes a file, as a file address that
    // ends with a line break.
    EXPECT_EQ(carried({RowOf(done->GetItemAt(0)), RowOf(waits->GetItemAt(0))}), "file://" + path + "\r\n");
    EXPECT_EQ(carried({RowOf(waits->GetItemAt(0))}), "");
    std::filesystem::remove(path);
    // Without its file there is nothing to carry, so no drag may begin, and User::DragRows reports
    // that by throwing.
    EXPECT_THROW(carried({RowOf(done->GetItemAt(0))}), std::runtime_error) << "a drag began";
}

// While a drag is on its way the engine takes the dragged source out of the queue.
TEST_F(EditQueue, ADraggedSourceGoes) {
    Source const a = AddFilm("a.mp4");
    for (char const* name : {"b.mp4", "c.mp4"}) AddFilm(name);
    Select({RowOf(a)});
    User::DragRows(Tree(), [&](User::Drag& drag) {
        // Removed behind the back of the drag, which still refers to its row.
        GetBatchInstance()->RemoveItemGroup(a->GetGuid());
        RunEvents();
        // With a gone, b has rows 0 and 1 and c has rows 2 and 3. The drop is aimed behind the
        // last of them, where it would have moved the source.
        RectF const cell = Tree().GetOpenedRow(3)->GetCellRect(0);
        drag.Drop(Tree(), Tree().ContentToTree({cell.x + 40, cell.y + 0.8f * cell.height}));
    });
    EXPECT_EQ(Queue(), "b: b_1, c: c_1");
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

TEST_F(EditQueue, ACopyIsWhole) {
    Source const source = AddFilm("a.mp4", 2);
    Output const output = source->GetItemAt(0);
    // Everything from here to the footage differs from the defaults, so a value that is not
    // carried over into the copy shows.
    BatchItemInfo info;
    info.rangeKind = kRange_Custom;
    info.ranges[kRange_Custom] = {TickTime::FromSeconds(0.1), TickTime::FromSeconds(0.2)};
    output->SetItemInfo(info);
    output->SetOutputMetadata(MF::BinaryData("metadata", 8));
    output->SetExporterParams(MF::BinaryData("marks", 5));
    output->SetMetadataSettings({0, u"template", u"rule"});
    output->GetPreset()->SetName(u"My own");
    output->SetOutputPath(UTF8to16(mFolder / "named.mp4"), false);
    output->SetBaseOutputFilePath(output->GetOutputPath());
    Ref<EncoderHost::FootageOverrideSettings> const footage(new EncoderHost::FootageOverrideSettings);
    source->SetFootageOverrideSettings(footage);

    // The copy has an id of its own and the same values. The preset must be equal in name but a
    // different object.
    auto const expectSame = [&](Output const& copy) {
        ASSERT_TRUE(copy);
        EXPECT_NE(copy->GetGuid(), output->GetGuid());
        EXPECT_EQ(copy->GetItemInfo().GetRange(), info.GetRange());
        EXPECT_EQ(copy->GetOutputMetadata().AsText(), "metadata");
        EXPECT_EQ(copy->GetExporterParams().AsText(), "marks");
        EXPECT_EQ(copy->GetMetadataSettings(), output->GetMetadataSettings());
        EXPECT_EQ(copy->GetPreset()->GetName(), u"My own");
        EXPECT_NE(copy->GetPreset(), output->GetPreset()) << "a change of one would change the other";
    };
    Select({RowOf(output)});
    RunCommand("Edit.Duplicate");
    // The copy of an output goes to the end of its source, here behind the two that were there.
    expectSame(source->GetItemAt(2));
    Select({RowOf(source)});
    RunCommand("Edit.Duplicate");
    // New names count up from the base name: the copy of named is named_1, and the copies of these
    // two in the second source are named_2 and named_3 instead of named_1_1. Renaming had set a_1
    // free, so the copy of a_2 gets it.
    EXPECT_EQ(Queue(), "a: named a_2 named_1, a: named_2 a_1 named_3");
    expectSame(GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0));
    EXPECT_TRUE(GetBatchInstance()->GetItemGroupAt(1)->GetFootageOverrideSettings());

    std::vector<Guid> const ids = IDs();
    for (int i = 0; i < 2; ++i) RunCommand("Edit.Undo");
    EXPECT_EQ(Queue(), "a: named a_2");
    for (int i = 0; i < 2; ++i) RunCommand("Edit.Redo");
    // Redo has to bring back the same copies, not make new ones, since later commands refer to
    // them by id.
    EXPECT_EQ(IDs(), ids);
    expectSame(GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0));
}

TEST_F(EditQueue, TheFileToDuplicateHasGone) {
    Source const a = AddFilm("a.mp4");
    std::filesystem::remove(mFolder / "a.mp4");
    // Once for the source and once for its output, since both need the file. Each attempt gives
    // one message and leaves the queue as it was.
    for (Row const& row : {RowOf(a), RowOf(a->GetItemAt(0))}) {
        Select({row});
        Answers answers;
        answers.Box(messagebox::kOK);
        RunCommand("Edit.Duplicate");
        ASSERT_EQ(answers.Seen().size(), 1u);
        EXPECT_THAT(UTF16to8(answers.Seen()[0].texts.at(0)), HasSubstr("a.mp4: The file could not be found."));
        EXPECT_EQ(Queue(), "a: a_1");
    }
}

TEST_F(EditQueue, RemovedEntriesComeBackToTheirPlaces) {
    Source const a = AddFilm("a.mp4", 3), b = AddFilm("b.mp4", 2), c = AddFilm("c.mp4");
    std::vector<Guid> const before = IDs();
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyWarnOnRemove, true);
    Answers answers;
    answers.Box(messagebox::kNo);
    // Two outputs with one between them that stays, and a whole source, so undo has to fill gaps
    // as well as restore a source between others.
    Select({RowOf(a->GetItemAt(0)), RowOf(a->GetItemAt(2)), RowOf(b)});
    User::Press(0x01000007);  // Delete
    // The first answer was no, so nothing may have gone.
    EXPECT_EQ(IDs(), before);
    EXPECT_THAT(UTF16to8(answers.Seen().at(0).texts.at(0)), HasSubstr("remove the selected items"));
    answers.Box(messagebox::kYes, true);
    User::Press(0x01000007);
    EXPECT_EQ(Queue(), "a: a_2, c: c_1");
    EXPECT_EQ(UndoText(), "Undo Remove Items");

    // Meanwhile something has come by itself, and something has gone.
    Source watched;
    // A second source made from c, with one output. It is put in directly, so the undo history
    // knows nothing of it.
    BatchFactory::CreateBatchItemGr(c, watched);
    watched->SetClientAppType(kClient_WatchFolder);
    watched->AddItem(BatchFactory::CreateBatchItem(watched, {}, {}, {}));
    GetBatchInstance()->AddItemGroup(watched);
    // With c gone, the neighbour that stood behind b at the time of the removal no longer exists
    // when b comes back.
    GetBatchInstance()->RemoveItemGroup(c->GetGuid());
    RunCommand("Edit.Undo");
    EXPECT_EQ(Queue(), "a: a_1 a_2 a_3, b: b_1 b_2, c: c_2");
    GetBatchInstance()->RemoveItemGroup(watched->GetGuid());
    // Without the watched source the rest is as before, except for the last two ids, which were c
    // and its output.
    EXPECT_EQ(IDs(), std::vector(before.begin(), before.end() - 2));
    EXPECT_EQ(ShownIDs(), IDs());

    // And what is to go again may have gone by then.
    GetBatchInstance()->RemoveItemGroup(b->GetGuid());
    RunCommand("Edit.Redo");
    // Redo removes a_1 and a_3 again and passes over b, which is no longer there.
    EXPECT_EQ(Queue(), "a: a_2");
}

TEST_F(EditQueue, WhatEncodesIsNotTaken) {
    // Ten seconds in real time leave enough of the encode for everything that is tried below.
    Source const film =
        Add(support::MakeClip("tenseconds.mp4", {"-f", "lavfi", "-i", "testsrc2=d=10:s=160x90:r=25"}), {u"Phone"});
    Source const other = AddFilm("b.mp4", 2);
    film->GetItemAt(0)->SetOutputPath(UTF8to16(mFolder / "film.mp4"), false);
    RWTBatch::testhelp::SetRealTime(true);
    Select({RowOf(film)});
    // Gives the source a second output that waits while the first is encoded.
    RunCommand("Edit.Duplicate");
    GetEncoder()->Start();
    // Progress above zero shows that the encode is really under way and not just announced.
    WaitFor([&] { return film->GetItemAt(0)->GetStatus() == kStatus_Encoding && GetEncoder()->GetProgress() > 0; });

    Select({RowOf(other)});
    User::DragRows(Tree(), [&](User::Drag& drag) {
        // The point is at the upper edge of the first row, which would put the other source before
        // the one that is being encoded.
        EXPECT_EQ(drag.Over(Tree(), Tree().ContentToTree({60, 2})), qelui::datatransfer::kNoDrop);
    });
    for (bool const paused : {false, true}) {
        if (paused) GetEncoder()->Pause();
        Select({RowOf(film), RowOf(other)});
        // One entry that is being encoded is enough to bar removal for the whole selection, also
        // while paused. Skipping stays possible, as there are others that wait.
        EXPECT_FALSE(AskCommand("Edit.Remove").enabled);
        EXPECT_FALSE(AskCommand("File.AddOutput").enabled);
        EXPECT_TRUE(AskCommand("Edit.SkipSelection").enabled);
        // An undone move takes the source off and puts it back.
        GetBatchInstance()->MoveItemGroups({{film->GetGuid(), 1}});
        EXPECT_TRUE(Encodes(film->GetItemAt(0)->GetStatus()));
        GetBatchInstance()->MoveItemGroups({{film->GetGuid(), 0}});
    }
    GetEncoder()->Stop(true);
}

TEST_F(EditQueue, SkippedAndReset) {
    Source const source = AddFilm("a.mp4", 2), bad = AddFilm("bad.mp4");
    support::WriteFile(mFolder / "bad.mp4", "no film any more");
    // Skipped before the run, so the three outputs end up failed, finished and skipped.
    source->GetItemAt(1)->SetStatus(kStatus_Skipped);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Output const failed = bad->GetItemAt(0), done = source->GetItemAt(0), skipped = source->GetItemAt(1);
    auto const statuses = [&] {
        RunEvents();
        return std::vector{failed->GetStatus(), done->GetStatus(), skipped->GetStatus()};
    };
    UTF16String const error = failed->GetErrorText();
    ASSERT_FALSE(error.empty());

    Select({RowOf(source), RowOf(bad)});
    // None of the three is waiting, so there is nothing that could be skipped.
    EXPECT_FALSE(AskCommand("Edit.SkipSelection").enabled);
    RunCommand("Edit.ResetStatus");
    EXPECT_THAT(statuses(), ElementsAre(kStatus_Ready, kStatus_Ready, kStatus_Ready));
    EXPECT_EQ(failed->GetErrorText(), u"");
    // After the reset all are waiting already.
    EXPECT_FALSE(AskCommand("Edit.ResetStatus").enabled);
    Select({RowOf(done)});
    RunCommand("Edit.SkipSelection");
    EXPECT_EQ(UndoText(), "Undo Skip Item");
    EXPECT_THAT(statuses(), ElementsAre(kStatus_Ready, kStatus_Skipped, kStatus_Ready));
    RunCommand("Edit.Undo");
    EXPECT_THAT(statuses(), ElementsAre(kStatus_Ready, kStatus_Ready, kStatus_Ready));
    // The second undo takes back the reset, which was one step for all three. Each gets its own
    // former status, and the failed one its message too.
    RunCommand("Edit.Undo");
    EXPECT_THAT(statuses(), ElementsAre(kStatus_Failed, kStatus_Done, kStatus_Skipped));
    EXPECT_EQ(failed->GetErrorText(), error);
}

// What other views ask for on the station of the queue is done with the selection.
TEST_F(EditQueue, RequestsOfOtherViews) {
    using namespace RWT::Frontend;
    Source const source = AddFilm("a.mp4");
    // Selects anew for each request, since the command before may have changed the selection, and
    // returns the name of the step that it left.
    auto const ask = [&](auto request) {
        Select({RowOf(source)});
        ZKL::StationUtils::BroadcastMessage(Tree().GetStationID(), request);
        RunEvents();
        return UndoText();
    };
    EXPECT_EQ(ask(SkipSelectedBatchItems{}), "Undo Skip Item");
    EXPECT_EQ(ask(ResetStatusSelectedBatchItems{}), "Undo Reset Item");
    EXPECT_EQ(ask(DuplicateSelectedBatchItems{}), "Undo Duplicate Item");
    // Removal comes last because it takes the source away that the others need.
    EXPECT_EQ(ask(RemoveSelectedBatchItems{}), "Undo Remove Item");
}

// Where presets go, by what is selected and how they came.
TEST_F(EditQueue, PresetsForTheSelection) {
    Source const a = AddFilm("a.mp4", 2), b = AddFilm("b.mp4");
    // Skipped, so that after the run no output of a or b is waiting, and a plus sign in the text
    // below marks those that were added or changed since.
    b->GetItemAt(0)->SetStatus(kStatus_Skipped);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // These two come after the run and serve to supply the ids of two presets.
    Output const one = Add(Film("c.mp4"), {u"VP9 High Quality"})->GetItemAt(0),
                 two = Add(Film("d.mp4"), {u"Phone"})->GetItemAt(0);
    std::vector<Guid> const both{one->GetPreset()->GetUniqueID(), two->GetPreset()->GetUniqueID()};
    std::vector<Guid> const single{both.front()};
    auto const presets = [&] {
        std::string text;
        for (Source const& source : {a, b})
            for (unsigned i = 0; Output const output = source->GetItemAt(i); ++i)
                text += (i             ? " "
                         : source == a ? ""
                                       : " | ") +
                        std::string(output->GetPreset()->GetUniqueID() == both[0] ? "VP9" : "Phone") +
                        (output->GetStatus() == kStatus_Ready ? "+" : "");
        return text;
    };
    std::string const before = presets();
    ASSERT_EQ(before, "Phone Phone | Phone");
    Output const a1 = a->GetItemAt(0), a2 = a->GetItemAt(1), b1 = b->GetItemAt(0);
    // From a plain list, presets go to the end of each selected source, or of the source of a
    // selected output. From a folder they go behind the selected output. A source gets them once,
    // even if it and its output, or two of its outputs, are selected. Replacing needs one preset
    // and one selected output; with more selected, the preset is added.
    struct {
        std::vector<Row> selected;
        std::vector<Guid> presets;
        bool replaceSingle, fromFolder;
        char const* after;
        char const* undo;
    } const cases[] = {
        {{RowOf(a1)}, single, false, false, "Phone Phone VP9+ | Phone", "Undo Add Queue Output"},
        {{RowOf(a), RowOf(a2)}, both, false, false, "Phone Phone VP9+ Phone+ | Phone", "Undo Add Queue Outputs"},
        {{RowOf(a1), RowOf(b)}, single, true, false, "Phone Phone VP9+ | Phone VP9+", "Undo Add Queue Outputs"},
        {{RowOf(a1), RowOf(b1)},
         both,
         false,
         true,
         "Phone VP9+ Phone+ Phone | Phone VP9+ Phone+",
         "Undo Add Queue Outputs"},
        {{RowOf(a1), RowOf(a2)}, both, false, true, "Phone Phone VP9+ Phone+ | Phone", "Undo Add Queue Outputs"},
        {{RowOf(a1)}, single, true, false, "VP9+ Phone | Phone", "Undo Replace Queue Output"},
    };
    for (auto const& one : cases) {
        Select(one.selected);
        Frontend()->AddPresetsToSelection(one.presets, false, one.replaceSingle, one.fromFolder);
        EXPECT_EQ(presets(), one.after);
        EXPECT_EQ(UndoText(), one.undo);
        RunCommand("Edit.Undo");
        // Each case is undone completely, so the rows in the table and the expected texts hold for
        // the next one.
        EXPECT_EQ(presets(), before) << one.after;
    }
    Select({RowOf(b)});
    RunCommand("File.AddOutput");
    EXPECT_EQ(b->GetItemCount(), 2u);
}

TEST_F(EditQueue, ButtonsAndTheRightMouseButton) {
    Source const a = AddFilm("a.mp4"), b = AddFilm("b.mp4");
    auto* const panel = OpenPanel(sPanelTabType_Queue.c_str());
    // Clicks a button of the queue panel by its id and runs the events, so that the queue can be
    // read at once.
    auto const click = [&](char const* id) {
        User::Click(*panel->GetTypedControlForID<qelui::controls::UI_PictureButton>(id));
        RunEvents();
    };
    Select({RowOf(a)});
    // Another panel comes to the front, and the buttons must still act on the selection of the
    // queue.
    OpenPanel(sPanelTabType_Encoding.c_str());
    click("UI_PictureButton_AddOutput");
    EXPECT_EQ(Queue(), "a: a_1 a_2, b: b_1");
    Select({RowOf(a->GetItemAt(0))});
    click("UI_PictureButton_Duplicate");
    EXPECT_EQ(Queue(), "a: a_1 a_2 a_3, b: b_1");
    Select({RowOf(a->GetItemAt(0)), RowOf(a->GetItemAt(1))});
    click("UI_PictureButton_Remove");
    // What is left of a is the copy, which keeps its counted name although the lower numbers are
    // free again.
    EXPECT_EQ(Queue(), "a: a_3, b: b_1");

    // On a row outside of the selection it means that row.
    Answers answers;
    // The answer is prepared first, since the menu is open for as long as ContextMenu runs.
    answers.Menu(RWT::UIUtils::GetCommandID("Edit.Duplicate"));
    User::ContextMenu(Tree(), RowOf(b));
    EXPECT_EQ(Queue(), "a: a_3, b: b_1, b: b_2");
    std::vector<std::string> texts;
    for (auto const& text : answers.Seen().at(0).texts) texts.push_back(UTF16to8(text));
    EXPECT_THAT(texts, testing::IsSupersetOf({"Reset Status", "Skip Selection", "Reveal Source File", "Duplicate",
                                              "Remove", "Reveal Output File"}));
    Select({RowOf(a), RowOf(b)});
    answers.Menu(RWT::UIUtils::GetCommandID("Edit.Remove"));
    // This row is part of the selection, so the command is meant for all of it. The copy of b was
    // not selected and stays.
    User::ContextMenu(Tree(), RowOf(b));
    EXPECT_EQ(Queue(), "b: b_2");
}

// Remove takes nothing that the user cannot see.
TEST_F(EditQueue, AClosedSourceTakesTheSelectionOfItsOutputs) {
    Source const a = AddFilm("a.mp4", 2);
    Select({RowOf(a->GetItemAt(1))});
    // Two clicks with Ctrl select the source and release it again. It is then the row that the
    // keyboard acts on, while the output is still the one selected.
    User::ClickRow(Tree(), RowOf(a), 0, 4);  // Ctrl
    User::ClickRow(Tree(), RowOf(a), 0, 4);
    User::Press(0x01000012);  // Left
    RunEvents();
    EXPECT_FALSE(Tree().IsRowOpen(RowOf(a)));
    // The output can no longer be seen, so its selection has passed to the source, which is plain
    // to the user.
    EXPECT_THAT(Tree().GetSelectedRows(), ElementsAre(Ptr<qelui::controls::UI_MultiColumnTreeRow>(RowOf(a))));
}

// Another thread puts two outputs at the same place before the rows hear of the first.
TEST_F(EditQueue, NewsFromAWorker) {
    Source const a = AddFilm("a.mp4");
    // The thread is joined before any events run, so all four insertions are done when the rows
    // hear of the first. A place taken from the news must then still lead to the right order.
    std::thread([&] {
        // The places 0, 0, 1 and 3 leave the old output last: the second new one, the third, the
        // first, the fourth, then the old one. With the source that makes six ids.
        for (unsigned place : {0, 0, 1, 3}) a->InsertItem(place, BatchFactory::CreateBatchItem(a, {}, {}, {}));
    }).join();
    RunEvents();
    EXPECT_EQ(ShownIDs().size(), 6u);
    EXPECT_EQ(ShownIDs(), IDs());
}
