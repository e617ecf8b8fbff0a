/*
 * Checks that cursors and theme pictures made from SVG files reach the toolkit. ResourceManager
 * finds the files, the handler installed in the node manager draws them, and the results are
 * inspected as Qt cursors and images. Theme, node manager and override cursor are global, so their
 * state carries over from one step to the next.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QCursor>
#include <QImage>
#include <filesystem>
#include <thread>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/Images.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"
#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/TestFolders.h"

using namespace qelui;
using qelcore::utility::UTF8to16;

namespace {

// Installs the SVG handler for as long as the object lives. Its destructor takes it out again, so
// that other cases begin without one.
struct Handler {
    Handler() { ui::UI_NodeManager::Get()->SetSVGHandler(svgrdx::RDXSVGHandler::Create(true)); }
    ~Handler() { ui::UI_NodeManager::Get()->SetSVGHandler(nullptr); }
};

}  // namespace

TEST(Resources, CursorsOfDragsAreShownEverywhere) {
    Handler const handler;
    utility::ResourceManager resources(Dir(UTF8to16(SOURCE_FOLDER "/resources")));
    int id = 100;
    for (char const* name :
         {"Cur_FistReplace_11_11", "Cur_FistAlias_11_11", "Cur_FistAdd_11_11", "Cur_Fist_11_11", "Cur_FistNo_11_11"}) {
        // The file name ends in the hot spot, here 11, 11. Ids are raised before use, so the first
        // is 101.
        resources.RegisterCursor(++id, name);
        resources.SetCursor(id);
        ASSERT_TRUE(QApplication::overrideCursor()) << name;
        EXPECT_EQ(QApplication::overrideCursor()->hotSpot(), QPoint(11, 11));
        QImage const picture = QApplication::overrideCursor()->pixmap().toImage();
        EXPECT_EQ(picture.size(), QSize(32, 32));
        EXPECT_EQ(picture.pixelColor(11, 14), Qt::white) << name;  // the palm
    }
    // A worker that needs long, and an id that nobody knows.
    qelcore::threads::Gate done;
    std::thread worker([&] {
        resources.SetCursor(2);
        done.Open();
    });
    // The main thread handles no events while it waits, so a SetCursor that needed it to finish
    // would run into the time limit.
    EXPECT_TRUE(done.PassThrough(5000));
    worker.join();
    EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::WaitCursor);
    resources.RegisterCursor(106, "Absent_1_1");
    resources.SetCursor(106);
    EXPECT_FALSE(QApplication::overrideCursor());
    // The id is kept although there was no picture to show for it.
    EXPECT_EQ(resources.GetCursor(), 106);
    resources.SetCursor(0);
}

TEST(Resources, PicturesFollowTheTheme) {
    support::TempFolder const folder;
    std::filesystem::create_directory(folder / "icons");
    support::WriteFile(
        folder / "icons/Square.svg",
        R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path class="i" d="M1,1H15V15H1Z"/></svg>)");
    support::WriteFile(folder / "icons/Broken.svg", "<svg viewBox=");
    utility::ResourceManager const resources(Dir(UTF8to16(folder.Path())));
    utility::SketchlingImageResourceCache cache;
    utility::ImageProvider provider(&resources, &cache);
    // Asked again below with the same provider and cache, so this failure must not be remembered.
    EXPECT_FALSE(provider.GetThemeImage("Square"));  // nobody draws yet

    Handler const handler;
    // The provider and its cache outlive the change of theme, so a picture kept from the first
    // round must not bring its old colours into the second.
    for (float const brightness : {0.f, 0.5f}) {
        ui::Theme::Get()->SetBrightness(brightness);
        Ptr<sketchling::ImageInterface> const picture = provider.GetThemeImage("Square");
        for (auto const& [enabled, color] : {std::pair(true, ui::kTextColor), {false, ui::kDisabledTextColor}}) {
            // The square reaches from 1 to 15, so pixel 8, 8 lies well inside it and has the plain
            // colour, free of edge smoothing.
            EXPECT_EQ(native::GetImage(picture.get(), enabled).pixelColor(8, 8), native::ToQt(ui::GetColor(color)));
        }
    }
    // The last name would lead to a file that exists, but a path is not accepted as a name.
    for (char const* name : {"Absent", "Broken", "", "../icons/Square"}) EXPECT_FALSE(provider.GetThemeImage(name));
}
