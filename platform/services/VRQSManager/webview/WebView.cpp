// A module of its own: Qt's web engine is large, and most users never open a page.
#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QOpenGLContext>
#include <QQuickWindow>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineView>

#include "platform/services/VRQSManager/native/Page.h"

// Qt's own, which its web engine calls as well when it comes before the application.
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext* context);

namespace VRQSManager {
namespace {
// Lets a page have what lies in its folder, and nothing from the network.
class OwnFilesOnly : public QWebEngineUrlRequestInterceptor {
public:
    OwnFilesOnly(QString folder, QObject* parent)
        : QWebEngineUrlRequestInterceptor(parent), mFolder(std::move(folder)) {}

    void interceptRequest(QWebEngineUrlRequestInfo& request) override {
        QUrl const address = request.requestUrl();
        QString const scheme = address.scheme();
        bool const inPage = scheme == QStringLiteral("data") || scheme == QStringLiteral("blob");
        // A page would load for ever while it waits for what a pipe may bring.
        bool const isOwn = address.isLocalFile() && QFileInfo(address.toLocalFile()).isFile() &&
                           LiesInFolder(address.toLocalFile(), mFolder);
        request.block(!inPage && !isOwn);
    }

private:
    QString const mFolder;
};

class WebPage : public QWebEnginePage {
public:
    WebPage(QWebEngineProfile* profile, PageSettings const& settings, QObject* parent)
        : QWebEnginePage(profile, parent), mSettings(settings) {}

protected:
    bool acceptNavigationRequest(QUrl const& address, NavigationType, bool) override {
        if (address.scheme() != QStringLiteral("script"))
            return address.isLocalFile() && LiesInFolder(address.toLocalFile(), mSettings.folder);
        mSettings.runScript(QUrl::fromPercentEncoding(address.path(QUrl::FullyEncoded).toUtf8()));
        return false;
    }

private:
    PageSettings const mSettings;
};

// Runs beside the page, in a world of its own.
QWebEngineScript PreparePage(QPalette const& colors) {
    // What the page says about its colours comes later, and counts more.
    bool const isDark = colors.color(QPalette::Window).lightness() < colors.color(QPalette::WindowText).lightness();
    // The scheme is for what has colours of its own: scroll bars, fields, and tables of pages without a doctype.
    QString const style = QStringLiteral("html { color-scheme: %4; color: %1; background: %2 } a { color: %3 }")
                              .arg(colors.color(QPalette::WindowText).name(), colors.color(QPalette::Window).name(),
                                   colors.color(QPalette::Link).name(), QString::fromLatin1(isDark ? "dark" : "light"));
    QWebEngineScript script;
    script.setInjectionPoint(QWebEngineScript::DocumentReady);
    script.setWorldId(QWebEngineScript::ApplicationWorld);
    // The text of a link to a script stays as it is, also where an address would change it.
    script.setSourceCode(
        QStringLiteral("const style = document.createElement('style');"
                       "style.textContent = '%1';"
                       "document.head.prepend(style);"
                       "for (const link of document.querySelectorAll('a[href^=\"script:\"]'))"
                       "  link.href = 'script:' + encodeURIComponent(link.getAttribute('href').slice(7));")
            .arg(style));
    return script;
}

// Its colours are those of the program, also when the user chooses others.
class WebView : public QWebEngineView {
public:
    void TakeColors() {
        page()->scripts().clear();
        page()->scripts().insert(PreparePage(palette()));
        page()->setBackgroundColor(palette().color(QPalette::Window));
    }

protected:
    void changeEvent(QEvent* event) override {
        QWebEngineView::changeEvent(event);
        if (event->type() != QEvent::PaletteChange || page()->backgroundColor() == palette().color(QPalette::Window))
            return;
        TakeColors();
        reload();
    }
};

// The engine asks for a context that all others share. Making it at the program's start would cost every user time.
void ShareGraphics() {
    if (QOpenGLContext::globalShareContext()) return;
    auto* const context = new QOpenGLContext(qApp);
    context->create();
    qt_gl_set_global_share_context(context);
    // Drawn without it, pages need no part of the graphics card.
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
}

// Keeps nothing on the disk.
QWebEngineProfile* MakeProfile() {
    // For the links of a page the engine may look up names, and asks nobody before it does. It reads the flags when it
    // starts. A browser that is opened later must not get them.
    constexpr char const* kFlags = "QTWEBENGINE_CHROMIUM_FLAGS";
    QByteArray const before = qgetenv(kFlags);
    qputenv(kFlags, before + " --host-resolver-rules=\"MAP * ~NOTFOUND\"");
    auto* const profile = new QWebEngineProfile(qApp);
    before.isEmpty() ? qunsetenv(kFlags) : qputenv(kFlags, before);
    return profile;
}

QWebEngineProfile* GetProfile() {
    static auto* const profile = MakeProfile();
    return profile;
}
}  // namespace

extern "C" Q_DECL_EXPORT QWidget* ReelwrightMakeWebView(PageSettings const& settings) {
    ShareGraphics();
    auto* const view = new WebView;
    auto* const page = new WebPage(GetProfile(), settings, view);
    page->setUrlRequestInterceptor(new OwnFilesOnly(settings.folder, page));
    // The scripts of a page run in the program's own engine.
    page->settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, false);
    page->settings()->setFontFamily(QWebEngineSettings::StandardFont, settings.fontName);
    page->settings()->setFontSize(QWebEngineSettings::DefaultFontSize, int(settings.fontSize));
    view->setPage(page);
    view->TakeColors();
    // The menu is that of the view around it.
    view->setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(view, &QWidget::customContextMenuRequested, view, [view](QPoint place) {
        QContextMenuEvent event(QContextMenuEvent::Mouse, view->mapToParent(place), view->mapToGlobal(place));
        QCoreApplication::sendEvent(view->parentWidget(), &event);
    });
    view->load(QUrl::fromLocalFile(settings.file));
    return view;
}

}  // namespace VRQSManager
