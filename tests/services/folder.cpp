// What the media browser finds on the disk, whatever lies there.
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/media/BE/MediaInfo.h"
#include "platform/services/qelmediabrowser/FileTree.h"
#include "platform/services/qelmediabrowser/Folder.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ShownWindow.h"

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using qelmediabrowser::Entry;
using qelmediabrowser::Folder;
using testing::ElementsAre;

namespace {
std::vector<std::string> Names(Folder const& folder) {
    std::vector<std::string> names;
    for (Entry const& entry : folder.GetEntries())
        names.push_back(UTF16to8(entry.name) + (entry.kind == Entry::kFolder ? "/" : ""));
    return names;
}
}  // namespace

TEST(MediaFolder, ShowsFoldersFirstAndOnlyWhatCanBeImported) {
    support::TempFolder const disk;
    for (char const* const folder : {"zoo", "Rushes", ".cache"}) std::filesystem::create_directory(disk / folder);
    for (char const* const file : {"take10.mov", "Take2.mov", "notes.doc", ".hidden.mov", "bad\xff.mp4", "show.mlt"})
        support::WriteFile(disk / file, "x");
    std::filesystem::create_directory_symlink(disk.Path(), disk / "ring");
    std::filesystem::create_symlink("/nowhere.mov", disk / "lost.mov");
    auto const folder = Folder::Read(UTF8to16(disk.Path()));
    EXPECT_THAT(Names(*folder),
                ElementsAre("ring/", "Rushes/", "zoo/", "bad\xff.mp4", "show.mlt", "Take2.mov", "take10.mov"));
    // A place that has gone.
    EXPECT_EQ(Folder::Read(UTF8to16(disk / "zoo/a/b.mov"))->GetPath(), UTF8to16(disk / "zoo"));
    // A project that is none.
    EXPECT_FALSE(Folder::Read(UTF8to16(disk / "show.mlt"))->IsReadable());
}

TEST(MediaFolder, OpensAProjectWithItsClipsAndSequences) {
    support::TempFolder const disk;
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(support::PlainClip()), info), ZKL::kResult_OK);
    auto const project = BE::CreateProject(u"Show");
    project->AddMedia(info);
    project->AddSequence(BE::SequenceFactory::CreateSequence(u"Trailer", info, {{info->path, {}, info->duration}}));
    ASSERT_EQ(BE::WriteProject(project, File(UTF8to16(disk / "show.mlt"))), ZKL::kResult_OK);

    auto const folder = Folder::Read(UTF8to16(disk / "show.mlt"));
    ASSERT_EQ(folder->GetEntries().size(), 2u);
    for (Entry const& entry : folder->GetEntries()) {
        auto const item = qelmediabrowser::GetProjectItemFromProvider(entry.path, folder.get());
        ASSERT_TRUE(item);
        EXPECT_TRUE(folder->AcceptsProjectItem(entry.path));
        EXPECT_EQ(bool(BE::ProjectItemUtils::GetSequence(item)), entry.kind == Entry::kSequence);
        EXPECT_TRUE(entry.path.starts_with(u"TXSource://local@" + UTF8to16(disk / "show.mlt") + u"/"));
    }
}

TEST(MediaFolder, IsUsedInANarrowPanelToo) {
    support::TempFolder const disk;
    support::WriteFile(disk / "take.mov", "x");
    ShownWindow window;
    auto const list = window.Add(Ptr<qelmediabrowser::FileTree>(new qelmediabrowser::FileTree), 200);
    std::size_t selected = 0;
    list->SetRowsSelectionChangedCallback([&](qelui::controls::Rows const& rows) { selected = rows.size(); });
    list->Show(Folder::Read(UTF8to16(disk.Path())));
    qelui::testhelp::User::ClickRow(*list, list->GetRow(0));
    EXPECT_EQ(selected, 1u);
}

TEST(MediaFolder, TheKeyboardBeginsWithItsFirstRow) {
    support::TempFolder const disk, other;
    for (char const* name : {"a.mov", "b.mov"}) {
        support::WriteFile(disk / name, "x");
        support::WriteFile(other / name, "x");
    }
    ShownWindow window;
    auto const list = window.Add(Ptr<qelmediabrowser::FileTree>(new qelmediabrowser::FileTree), 400);
    list->Show(Folder::Read(UTF8to16(disk.Path())));
    qelui::testhelp::User::ClickRow(*list, list->GetRow(0));
    list->Show(Folder::Read(UTF8to16(other.Path())));
    qelui::testhelp::User::Press(Qt::Key_Down);
    ASSERT_EQ(list->GetSelectedFiles().size(), 1u);
    EXPECT_EQ(UTF16to8(list->GetSelectedFiles()[0]->entry.path), other / "a.mov");
}
