#include "platform/services/VRQSManager/native/Page.h"

#include <unistd.h>

#include <QLibrary>
#include <QTextBrowser>

#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/File.h"
#include "platform/toolkit/native/Native.h"

namespace VRQSManager {
namespace {
QString const kScriptLink = QStringLiteral("script:");

// Shows simple pages with pictures.
class TextPage : public QTextBrowser {
public:
    explicit TextPage(PageSettings const& settings) : mSettings(settings) {
        setOpenLinks(false);
        setFrameShape(QFrame::NoFrame);
        setContextMenuPolicy(Qt::NoContextMenu);
        viewport()->setBackgroundRole(QPalette::Window);
        QFont font(settings.fontName);
        font.setPixelSize(int(settings.fontSize));
        document()->setDefaultFont(font);
        document()->setDocumentMargin(8);  // as in the web view
        connect(this, &QTextBrowser::anchorClicked, this, [this](QUrl const& address) { Follow(address); });
        setSource(QUrl::fromLocalFile(settings.file));
    }

protected:
    QVariant loadResource(int type, QUrl const& name) override {
        QUrl const address = source().resolved(name);
        constexpr std::size_t kLargest = 64 << 20;
        std::string bytes;
        // Qt would wait for ever for what a pipe may bring.
        if (address.isLocalFile() && LiesInFolder(address.toLocalFile(), mSettings.folder) &&
            qelcore::filesupport::ReadAll(File(qelui::native::FromQt(address.toLocalFile())), kLargest, bytes))
            return QByteArray::fromStdString(bytes);
        // Without an answer Qt looks for the file itself, wherever it lies.
        if (type != QTextDocument::ImageResource) return QByteArray("");
        QImage nothing(1, 1, QImage::Format_ARGB32);
        nothing.fill(Qt::transparent);
        return nothing;
    }

private:
    void Follow(QUrl const& address) {
        // The link's own text, since the address has other characters in the place of some.
        QString const link = textCursor().charFormat().anchorHref();
        if (link.startsWith(kScriptLink)) return mSettings.runScript(link.mid(kScriptLink.size()));
        if (address.isLocalFile() && LiesInFolder(address.toLocalFile(), mSettings.folder)) setSource(address);
    }

    PageSettings const mSettings;
};

// Null when the module is not there. It stays loaded, since Qt's web engine cannot be unloaded.
MakeWebViewFunction FindWebView() {
    static MakeWebViewFunction const found = [] {
        auto const folder = qelui::native::ToQt(qelcore::filesupport::commondirs::ExecutableDir().FullPath());
        QLibrary module(folder + QStringLiteral("/reelwright-webview.so"));
        // One that does not fit this system fails here, and not in the middle of a page.
        module.setLoadHints(QLibrary::ResolveAllSymbolsHint);
        return reinterpret_cast<MakeWebViewFunction>(module.resolve(kMakeWebView));
    }();
    return found;
}
}  // namespace

QWidget* MakePageView(PageSettings const& settings) {
    // The web engine ends the whole program where it cannot work. Its processes lock themselves in, which root cannot
    // do, and share memory.
    bool const canLockIn = geteuid() != 0 || qEnvironmentVariableIsSet("QTWEBENGINE_DISABLE_SANDBOX");
    bool const canShareMemory = access("/dev/shm", W_OK | X_OK) == 0;
    bool const isWanted = !qelcore::debug::DebugDatabase::GetEntryAs("Extensions.SimplePages", false);
    if (auto const makeWebView = isWanted && canLockIn && canShareMemory ? FindWebView() : nullptr)
        return makeWebView(settings);
    return new TextPage(settings);
}

}  // namespace VRQSManager
