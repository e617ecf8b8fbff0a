// Extensions: folders with a page and scripts that somebody has installed.
#include <gmock/gmock.h>

#include <dlfcn.h>
#include <netdb.h>
#include <sys/stat.h>

#include <QContextMenuEvent>
#include <QMenu>
#include <QMenuBar>
#include <QTcpServer>
#include <QTest>
#include <atomic>
#include <filesystem>

#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/services/VRQSManager/Extension.h"
#include "platform/services/VRQSManager/native/InstalledExtension.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "tests/frontend/Questions.h"
#include "tests/support/Clips.h"
#include "tests/support/SessionFixture.h"

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
// Installs a sample extension in the program's folder, restarts the program and drives it through
// the menu, the panel and the script engine. InstalledSample puts the files there and takes them
// away again, Extensions reaches the program, and ExtensionPages runs its tests once in the simple
// view and once in the web view. Changes to the sample are written before Restart, so that the
// program reads them when it starts. The last two tests need no running program and call the
// reading functions on temporary folders.
constexpr char const* kNameInLink = "name-in-link.invalid";
// Set by getaddrinfo below and not cleared again. It is atomic because a name can be looked up on
// another thread than the test's.
std::atomic<bool> sHasAskedForName = false;
}  // namespace

// Stands before the system's own, of which no server here would hear.
extern "C" int getaddrinfo(char const* name, char const* service, addrinfo const* hints, addrinfo** found) {
    // The name may be null when only a service is looked up, and a string_view must not be made of
    // that.
    if (name && std::string_view(name) == kNameInLink) {
        sHasAskedForName = true;
        return EAI_NONAME;
    }
    // RTLD_NEXT finds the definition behind this one. A plain call by name would come back here
    // without end.
    static auto* const own = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return own(name, service, hints, found);
}

namespace {
// Each test has an id of its own, since all share the program's folder.
std::string const kSampleID = "org.example.rushes", kID = kSampleID + std::to_string(getpid());
std::string const kTitle = "Rushes " + std::to_string(getpid());

// Replaces each occurrence and goes on behind the inserted text. That matters where the new text
// contains the old one, as when markup is put before a heading's tag: a search from the same place
// would never end.
void Replace(std::string const& file, std::string const& text, std::string const& with) {
    std::string content = support::ReadFile(file);
    for (std::size_t at = 0; (at = content.find(text, at)) != content.npos; at += with.size())
        content.replace(at, text.size(), with);
    support::WriteFile(file, content);
}

// Puts the sample into the program's folder.
class InstalledSample {
public:
    // The files get the id kID whatever the folder is called, so two samples claim the same id
    // until a test changes one.
    explicit InstalledSample(std::string const& name = kID) {
        fs::path const folder = UTF16to8(Dir::AppDir().FullPath()) + "/Quom/extensions";
        fs::create_directories(folder);
        // The names are gathered in a vector first, since folders are removed on the way. Behind
        // the sample's id stands a process number, and stoi stops at the first character that is
        // no digit: org.example.rushes1234-2 gives 1234. A folder stays as long as /proc knows
        // that process.
        std::error_code ignored;
        // What tests left behind that were killed.
        for (fs::path const& left : std::vector<fs::path>{fs::directory_iterator(folder), {}})
            if (std::string const name = left.filename(); name.starts_with(kSampleID))
                if (!fs::exists("/proc/" + std::to_string(std::stoi(name.substr(kSampleID.size())))))
                    fs::remove_all(left, ignored);  // another test may be quicker
        mPath = folder / name;
        // The id and the titles are changed in a folder of the test's own. In the shared one a
        // program started by another test could meet the files half changed.
        fs::path const prepared = mPreparing / "sample";
        fs::copy(SOURCE_FOLDER "/tests/samples/rushes", prepared, fs::copy_options::recursive);
        Replace(prepared / "extension.xml", kSampleID, kID);
        // The closing quote limits this to the end of an attribute. Titles of commands that end in
        // the same word get the number too.
        Replace(prepared / "extension.xml", "Rushes\"", kTitle + "\"");
        fs::copy(prepared, mPath, fs::copy_options::recursive);
    }
    ~InstalledSample() { fs::remove_all(mPath); }
    std::string operator/(std::string const& name) const { return mPath / name; }

private:
    support::TempFolder mPreparing;
    fs::path mPath;
};

// Compares the text as the user reads it, without the & of a mnemonic and the shortcut behind a
// tab. Null: nothing matches.
QAction* FindAction(QWidget const& menu, std::string const& text) {
    for (QAction* const action : menu.actions())
        if (action->text().remove(u'&').section(u'\t', 0, 0).toStdString() == text) return action;
    return nullptr;
}

// Its methods look up the menu, the panel and the batch again on each call, so that they also hold
// after a Restart.
class Extensions : public SessionFixture {
protected:
    // Window > Extensions, as it opens. Null: there is no such entry.
    static QAction* FindEntry(std::string const& text) {
        auto const open = [](QWidget const& menu, char const* title) {
            QAction* const action = FindAction(menu, title);
            // Stands for the opening of the menu, so that entries which are only filled in at that
            // moment are there.
            if (action) emit action->menu()->aboutToShow();
            return action ? action->menu() : nullptr;
        };
        QMenu* const window = open(*qelui::native::MainWindow()->findChild<QMenuBar*>(), "Window");
        QMenu* const extensions = open(*window, "Extensions");
        return extensions ? FindAction(*extensions, text) : nullptr;
    }
    static void Choose(std::string const& text) {
        QAction* const entry = FindEntry(text);
        ASSERT_TRUE(entry && entry->isEnabled()) << text;
        entry->trigger();
        qelui::testhelp::RunEvents();
    }
    static std::string Run(std::string const& script) {
        UTF16String result;
        // The outcome can be ignored, because the text of an error comes back in the result as
        // well.
        std::ignore = ScriptLayer::RunScript(UTF8to16(script), "test", result);
        return UTF16to8(result);
    }
    // The extension's id serves as the type of its tab. Null: its panel is not open.
    static qelworkspace::workspace::TabPanel* Panel() {
        return qelworkspace::workspace::WorkspaceUtils::FindFirstTabOfType(ulk::app::App::GetApp()->GetWorkspace(),
                                                                           kID);
    }
    static unsigned Sources() { return RWTBatch::GetBatchInstance()->GetItemGroupCount(); }
};

// In Qt's simple view and in its web view.
class ExtensionPages : public Extensions, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        // The entry asks for the simple view, so it is the opposite of the parameter.
        qelcore::debug::DebugDatabase::SetEntry("Extensions.SimplePages", GetParam() ? "false" : "true");
        if (!GetParam()) return;
        if (!fs::exists(UTF16to8(qelcore::filesupport::commondirs::ExecutableDir().FullPath()) +
                        "/reelwright-webview.so"))
            GTEST_SKIP() << "Qt's web engine is not installed";
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    }
    // What the user works with, once the page got all that it wants, or was refused it, and its links can be seen.
    QWidget* Page() {
        QWidget* page = nullptr;
        // The views are told apart by the names of their classes, so the test needs no header of
        // the web engine, which may not be installed.
        for (QWidget* const widget : qelui::native::GetWidget(*Panel())->findChildren<QWidget*>())
            if (widget->inherits("QTextBrowser") || widget->inherits("QWebEngineView")) page = widget;
        if (!page) return nullptr;
        EXPECT_EQ(page->inherits("QWebEngineView"), GetParam());
        // The simple view has loaded all before it shows anything. The web view at times stands still for a minute when
        // a page with a film is drawn again and again while it loads.
        for (QObject const* const loader : page->findChildren<QObject*>())
            if (loader->inherits("QWebEnginePage")) WaitFor([&] { return !loader->property("loading").toBool(); });
        // A pixel in the colour of links shows that the page is drawn. On a page without a link
        // this would wait in vain.
        QRgb const link = page->palette().color(QPalette::Link).rgb();
        WaitFor([&] { return Shows(*page, link); });
        // The web view leaves keys and clicks to a child widget, its focus proxy, and a test has
        // to send its events there.
        return page->focusProxy() ? page->focusProxy() : page;
    }
    static bool Shows(QWidget& page, QRgb color) {
        // Pixels in this format are opaque and can be compared with a QRgb as they are. Only an
        // exact match counts.
        QImage const seen = page.grab().toImage().convertToFormat(QImage::Format_RGB32);
        for (int y = 0; y < seen.height(); ++y)
            for (int x = 0; x < seen.width(); ++x)
                if (seen.pixel(x, y) == color) return true;
        return false;
    }
};
}  // namespace

TEST_P(ExtensionPages, AddFilmsByTheirLinksAndMenus) {
    InstalledSample const sample;
    support::TempFolder const films;
    // The third name really contains %25. A link that was decoded once too often would lead to
    // 100% sharp.mp4, which does not exist.
    for (char const* const name : {"a.mp4", "b.mp4", "100%25 sharp.mp4"})
        fs::copy_file(support::PlainClip(), films / name);
    Restart();
    Choose(kTitle);
    ASSERT_TRUE(Panel());
    Run("rushes.folder = '" + films.Path() + "'; rushes.films = ['a.mp4', 'b.mp4']");

    QWidget* const page = Page();
    page->setFocus();
    // The first link adds both films of the list, which makes 2, and the next one the film with
    // the percent sign, which makes 3.
    for (unsigned const sources : {2u, 3u}) {
        QTest::keyClick(page, Qt::Key_Tab);
        QTest::keyClick(page, Qt::Key_Return);
        WaitFor([&] { return Sources() == sources; });
    }
    EXPECT_THAT(UTF16to8(RWTBatch::GetBatchInstance()->GetItemGroupAt(2)->GetSourcePath()), HasSubstr("100%25"));

    Questions answers;
    answers.Menu(1);
    QPoint const place(200, 300);
    // The web engine makes the event itself, the desktop makes it for all others.
    QContextMenuEvent asked(QContextMenuEvent::Mouse, place, page->mapToGlobal(place));
    GetParam() ? QTest::mouseClick(page, Qt::RightButton, {}, place) : void(QApplication::sendEvent(page, &asked));
    // The menu entry adds the two films again, 3 + 2 = 5, and the command does so once more, which
    // makes 7. The extension's own count has to agree.
    WaitFor([&] { return Sources() == 5; });
    Choose("Add All " + kTitle);
    EXPECT_EQ(Sources(), 7u);
    EXPECT_EQ(Run("rushes.added"), "7");
}

TEST_P(ExtensionPages, EndWhereTheirPanelEnds) {
    InstalledSample const sample;
    Restart();
    Choose(kTitle);
    QWidget const* const page = Page();
    QWidget const& panel = *qelui::native::GetWidget(*Panel());
    qelui::native::MainWindow()->resize(900, 500);
    WaitFor([&] { return panel.height() < 400; });  // the page would like to be higher
    WaitFor([&] { return page->mapTo(&panel, QPoint(0, page->height())).y() <= panel.height(); });
    // A page that had shrunk to nothing would fit as well.
    EXPECT_GT(page->height(), 100);
}

TEST_P(ExtensionPages, FollowTheBrightnessOfTheProgram) {
    InstalledSample const sample;
    Restart();
    Choose(kTitle);
    QWidget* const page = Page();
    // Looks at a pixel near the upper right corner, where it takes the page's background to be.
    // Lightness runs from 0 to 255.
    auto const corner = [&] { return page->grab().toImage().pixelColor(page->width() - 3, 3).lightness(); };
    EXPECT_LT(corner(), 100);
    // Goes from the dark start to a bright theme and back, so that a page which follows only one
    // way is noticed.
    for (float const brightness : {0.5f, 0.0f}) {
        qelui::ui::Theme::Get()->SetBrightness(brightness);
        qelui::ui::Theme::Get()->NotifyThemeChanged();
        WaitFor([&] { return (corner() > 200) == (brightness > 0); });
    }
}

TEST_P(ExtensionPages, LoadNothingFromTheNetwork) {
    InstalledSample const sample;
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    std::string const address = "http://127.0.0.1:" + std::to_string(server.serverPort());
    // Gathers ways in which a page fetches something without a click: a refresh, styles,
    // backgrounds, hints to load ahead and embedded elements.
    std::string head = "<meta http-equiv='refresh' content='0; url=" + address + "/m'><style>@import url('" + address +
                       "/i.css'); h1 { background: url(" + address + "/b.png) }</style>";
    for (char const* const kind : {"stylesheet", "preconnect", "prefetch", "icon"})
        head += "<link rel='" + std::string(kind) + "' href='" + address + "/" + kind + "'>";
    // Looking up a link's name ahead would tell the network something too, though the server here
    // could not see it. The page asks for it, and getaddrinfo above watches for the name.
    head += "<meta http-equiv='x-dns-prefetch-control' content='on'>";
    std::string body =
        "<object data='" + address + "/o'></object><a href='http://" + std::string(kNameInLink) + "/'>x</a>";
    for (char const* const element : {"img", "iframe", "video", "embed"})
        body += "<" + std::string(element) + " src='" + address + "/" + element + "'></" + element + ">";
    Replace(sample / "index.html", "</head>", head + "</head>");
    Replace(sample / "index.html", "<h1>", body + "<h1>");
    Restart();
    Choose(kTitle);
    Page();
    // The page would refresh itself a little later.
    EXPECT_FALSE(QTest::qWaitFor([&] { return server.hasPendingConnections(); }, 500));
    EXPECT_FALSE(sHasAskedForName);
}

TEST_P(ExtensionPages, ShowPicturesOfTheirFolderAlone) {
    InstalledSample const sample;
    support::TempFolder const home;
    // Red stands for what lies outside the folder, blue for the extension's own picture.
    QImage picture(100, 100, QImage::Format_RGB32);
    picture.fill(Qt::red);
    ASSERT_TRUE(picture.save(QString::fromStdString(home / "private.png")));
    picture.fill(Qt::blue);
    ASSERT_TRUE(picture.save(QString::fromStdString(sample / "own.png")));
    fs::create_symlink(home / "private.png", sample / "link.png");
    // Nobody writes into it.
    ASSERT_EQ(mkfifo((sample / "pipe.png").c_str(), 0600), 0);
    std::string pictures = "<img src='pipe.png'>";
    // Four ways to the same private file: its path, a file address, the link inside the folder,
    // and a climb to the root, above which further .. change nothing.
    for (std::string const& source : {home / "private.png", "file://" + home / "private.png", std::string("link.png"),
                                      "../../../../../../../../../../.." + home / "private.png"})
        pictures += "<img src='" + source + "'>";
    pictures += "<img src='own.png'>";
    Replace(sample / "index.html", "</head>", "<link rel='stylesheet' type='text/css' href='pipe.png'></head>");
    Replace(sample / "index.html", "<h1>", pictures + "<p style='background-image: url(link.png)'>x</p><h1>");
    Restart();
    Choose(kTitle);
    QWidget* const page = Page();
    // The last one is its own.
    WaitFor([&] { return Shows(*page, QColor(Qt::blue).rgb()); });
    // Looked for only once the last picture is there, since a page half drawn would prove nothing.
    EXPECT_FALSE(Shows(*page, QColor(Qt::red).rgb()));
}

INSTANTIATE_TEST_SUITE_P(, ExtensionPages, testing::Bool(),
                         [](auto const& test) { return test.param ? "InTheWebView" : "InTheSimpleView"; });

TEST_F(Extensions, ComeBackAfterAClosedPanelAndARestart) {
    // Held by a pointer, so that the folder can be removed between two runs of the program.
    auto sample = std::make_unique<InstalledSample>();
    Restart();
    auto const isLoaded = [] { return VRQSManager::GetExtensionByID(kID)->IsLoaded(); };
    EXPECT_FALSE(isLoaded());
    for (int time = 0; time < 2; ++time) {
        Choose(kTitle);
        ASSERT_TRUE(Panel());
        EXPECT_TRUE(isLoaded());
        EXPECT_EQ(Run("include('rushes.js')"), "true");
        Panel()->GetWorkspace()->ClosePanel(Panel());
        WaitFor([&] { return !isLoaded(); });
        EXPECT_EQ(VRQSManager::GetExtensionByID(kID)->GetStageID(), -1);
        EXPECT_THAT(Run("include('rushes.js')"), HasSubstr("no script")) << "its folder is looked into no more";
    }
    Choose(kTitle);
    // The panel is open this time. It has to come back and load its extension without a choice in
    // the menu.
    Restart();
    ASSERT_TRUE(Panel());
    EXPECT_TRUE(isLoaded());
    // Somebody has removed it meanwhile.
    Restart([&] { sample.reset(); });
    EXPECT_FALSE(Panel());
    EXPECT_FALSE(FindEntry(kTitle));
}

TEST_F(Extensions, IncludeTheirOwnFilesWhereOthersHaveTheSameNames) {
    InstalledSample const first(kID + "-1"), second(kID + "-2");
    // The constructor gave both the same id, with which only one of them would get into the menu.
    Replace(second / "extension.xml", kID, kID + "-other");
    Replace(second / "extension.xml", "title=\"", "title=\"Second ");
    for (auto const* const sample : {&first, &second}) {
        Replace(*sample / "extension.xml", "script=\"addAll()\"", "script=\"include('where.js')\"");
        // Both files set the same variable, so its value tells whose file was read.
        support::WriteFile(*sample / "scripts/where.js", sample == &first ? "var where = 1" : "var where = 2");
    }
    Restart();
    // The first one is asked again after the second, because the folder has to be that of the
    // extension whose command runs, not the one used last.
    for (char const* const expected : {"1", "2", "1"}) {
        Choose((*expected == '2' ? "Second Add All " : "Add All ") + kTitle);
        EXPECT_EQ(Run("where"), expected);
    }
}

TEST_F(Extensions, AreNamedWhereTheirScriptsFail) {
    InstalledSample const sample;
    support::WriteFile(sample / "own.js", "\n\nown");
    support::WriteFile(sample / "index.html", "<script src=own.js></script>\n<script>\ninline</script>");
    Replace(sample / "extension.xml", "addAll()", "command");
    Restart();
    std::vector<std::string> errors;
    qelcore::debug::SetErrorReport([&](std::string const& line) { errors.push_back(line); });
    Choose(kTitle);
    Choose("Add All " + kTitle);
    // The report refers to the vector above and must not outlive it.
    qelcore::debug::SetErrorReport(nullptr);
    EXPECT_THAT(errors, ElementsAre(HasSubstr(kID + "/own.js:3: "), HasSubstr(kID + "/index.html:3: "),
                                    HasSubstr(kID + ":1: ")));
}

TEST_F(Extensions, KnowWhoIsSignedIn) {
    InstalledSample const sample;
    Restart();
    Choose(kTitle);
    EXPECT_EQ(Run("host.userID"), "");
    // The quotation marks would end a string early if the name were pasted into a script as it is.
    RWT::foundation::CPreferences::SetCurrentUser(u"anna \"x\"", {});
    Choose("Add All " + kTitle);
    EXPECT_EQ(Run("host.userID"), "anna \"x\"");
}

TEST_F(Extensions, StandInTheMenuOnceAndOnlyWithAPage) {
    InstalledSample const first(kID + "-1"), second(kID + "-2");
    // Only the title is changed, so the entry would be found under a name of its own if the second
    // were let in.
    Replace(second / "extension.xml", "title=\"", "title=\"Second ");
    Restart();
    EXPECT_TRUE(FindEntry(kTitle)->isEnabled());
    EXPECT_FALSE(FindEntry("Second " + kTitle)) << "the id is taken";
    Restart([&] { fs::remove(first / "index.html"); });
    EXPECT_FALSE(FindEntry(kTitle)->isEnabled());
}

TEST(InstalledExtensions, ArePassedOverWhenTheyAreNotInOrder) {
    support::TempFolder const folder;
    // The page of a-good is never written, and still the extension is accepted: reading checks
    // where a page would lie, not that it exists.
    struct Case {
        char const *name, *text, *error;
    } const cases[] = {
        {"a-good", R"(<extension id="good" page="pages/index.html"><command title="Go"/><command/></extension>)", ""},
        {"b-damaged", R"(<extension id="x" page="index.html)", "Error parsing"},
        {"c-path", R"(<extension id="../x" page="index.html"/>)", "no plain name"},
        {"d-nameless", R"(<extension page="index.html"/>)", "no plain name"},
        {"e-above", R"(<extension id="x" page="pages/../../secret.html"/>)", "does not lie"},
        {"f-root", R"(<extension id="x" page="/etc/passwd"/>)", "does not lie"},
        {"g-link", R"(<extension id="x" page="link.html"/>)", "does not lie"},
        {"h-none", R"(<extension id="x"/>)", "does not lie"},
    };
    // The file exists, so the paths that lead to it are refused for where it lies and not because
    // it is missing.
    support::WriteFile(folder / "secret.html", "secret");
    support::WriteFile(folder / "a file.txt", "no extension");
    for (Case const& test : cases) {
        fs::create_directory(folder / test.name);
        support::WriteFile(folder / test.name + "/extension.xml", test.text);
    }
    fs::create_symlink(folder / "secret.html", folder / "g-link/link.html");

    std::vector<std::string> errors;
    qelcore::debug::SetErrorReport([&](std::string const& line) { errors.push_back(line); });
    auto const installed = VRQSManager::ReadInstalledExtensions(Dir(UTF8to16(folder.Path())));
    qelcore::debug::SetErrorReport(nullptr);
    ASSERT_EQ(installed.size(), 1u);
    EXPECT_EQ(installed[0].id, "good");
    EXPECT_EQ(installed[0].commands.size(), 1u) << "an entry without a title cannot be chosen";
    ASSERT_EQ(errors.size(), std::size(cases) - 1);
    // The first case gives no error, so error 0 belongs to case 1. The letters in front of the
    // names keep the folders in the order of the table.
    for (std::size_t i = 0; i < errors.size(); ++i)
        EXPECT_THAT(errors[i], testing::AllOf(HasSubstr(cases[i + 1].name), HasSubstr(cases[i + 1].error)));
}

TEST(InstalledExtensions, GiveTheScriptsOfTheirPagesToTheProgram) {
    support::TempFolder const folder;
    support::WriteFile(folder / "secret.js", "secret");
    fs::create_directory(folder / "x");
    support::WriteFile(folder / "x/own.js", "own");
    support::WriteFile(folder / "x/index.html",
                       "<SCRIPT type='text/javascript'>if (1 < 2) one\n</SCRIPT ><!-- <script>no</script> -->"
                       "<script src=\"own.js\"></script><script src=../secret.js></script><script> </script>");
    auto const scripts =
        VRQSManager::ReadPageScripts(File(UTF8to16(folder / "x/index.html")), Dir(UTF8to16(folder / "x")));
    // Tags count in capitals and with a space before their end, and the < in 1 < 2 opens none.
    // Left out are the script in the comment, the one above the folder and the blank one.
    ASSERT_EQ(scripts.size(), 2u);
    EXPECT_EQ(scripts[0].text, u"if (1 < 2) one\n");
    EXPECT_EQ(scripts[1].text, u"own");
}
