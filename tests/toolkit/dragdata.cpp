/*
 * Checks the way of drag data through Qt and back: MakeMimeData packs an OS_SendData into a
 * QMimeData, and ReceivedData reads it out again. Text, bytes and file names have to return
 * unchanged, whatever characters they hold. The last test fills the QMimeData itself, as a drag
 * from another program would, to see which URLs count as files.
 */
#include <gtest/gtest.h>

#include <QMimeData>
#include <QUrl>
#include <memory>

#include "platform/toolkit/native/Drag.h"
#include "tests/support/TestFolders.h"

using namespace qelui;
using datatransfer::OS_SendData;

TEST(DragData, TypesTravelSideBySide) {
    OS_SendData sent;
    sent.PutAsString(u"RWT/MTC/RowsDragType", u"Zwölf < 13 & \"x\"");
    // The length 3 keeps the zero byte; without it the string would end after the a.
    sent.PutBytes(u"RWT_PresetDrag", std::string("a\0b", 3));
    std::unique_ptr<QMimeData> const mime(native::MakeMimeData(sent));
    native::ReceivedData const received(mime.get());

    UTF16String text = u"before";
    EXPECT_TRUE(received.GetAsString(u"RWT/MTC/RowsDragType", text));
    EXPECT_EQ(text, u"Zwölf < 13 & \"x\"");
    EXPECT_EQ(received.GetBytes(u"RWT_PresetDrag"), std::string("a\0b", 3));
    // A type that is absent gives false and leaves the caller's string as it was.
    EXPECT_FALSE(received.GetAsString(u"RWT_BatchDrag", text));
    EXPECT_EQ(text, u"Zwölf < 13 & \"x\"");
    EXPECT_FALSE(received.HasType(datatransfer::kFilesType));
}

TEST(DragData, EveryFileNameSurvives) {
    support::TempFolder const folder;
    File const strange(qelcore::utility::UTF8to16(folder.Path()) +
                       u"/100% #1;\n\xDCE4"
                       u"?.mov");  // a byte that is no UTF-8
    OS_SendData sent;
    sent.PutFiles({strange}, {Dir(qelcore::utility::UTF8to16(folder.Path()))});
    std::unique_ptr<QMimeData> const mime(native::MakeMimeData(sent));
    std::vector<File> files;
    std::vector<Dir> folders;
    native::ReceivedData(mime.get()).GetFiles(files, folders);
    EXPECT_EQ(files, std::vector{strange});
    ASSERT_EQ(folders.size(), 1u);
    EXPECT_EQ(qelcore::utility::UTF16to8(folders[0].FullPath()), folder.Path());
}

TEST(DragData, OnlyFilesOfThisComputerCount) {
    QMimeData mime;
    // An empty host and localhost mean this computer, and %20 becomes a space, so two of these
    // four URLs give files.
    mime.setUrls({QUrl("https://example.org/a.mov"), QUrl("file://otherhost/b.mov"), QUrl("file://localhost/c%20d.mov"),
                  QUrl("file:///e.mov")});
    std::vector<File> files;
    std::vector<Dir> folders;
    native::ReceivedData(&mime).GetFiles(files, folders);
    EXPECT_EQ(files, (std::vector{File(u"/c d.mov"), File(u"/e.mov")}));

    QMimeData link;
    // Here file:/ stands inside the path of a web address, so a mere search for that text would
    // find files where there are none.
    link.setUrls({QUrl("https://example.org/file:/a.mov")});
    EXPECT_FALSE(native::ReceivedData(&link).HasType(datatransfer::kFilesType));
}
