// A module of its own: Qt's web engine is large, and most users never open a page.
#include <QContextMenuEvent>
#include <QCoreApplication>
#include <QQuickWindow>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineView>

#include "platform/services/VRQSManager/native/Page.h"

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
        request.block(!inPage && !(address.isLocalFile() && LiesInFolder(address.toLocalFile(), mFolder)));
    }

private:
    QString const mFolder;
};

class WebPage : public QWebEnginePage {
public:
    WebPage(QWebEngineProfile* profile, PageSettings const& settings) : QWebEnginePage(profile), mSettings(settings) {}

protected:
    bool acceptNavigationRequest(QUrl const& address, NavigationType, bool) override {
        if (address.scheme() != QStringLiteral("script"))
            return address.isLocalFile() && LiesInFolder(address.toLocalFile(), mSettings.folder);
        // The engine waits for the answer, and the script may take long.
        QString const script = QUrl::fromPercentEncoding(address.path(QUrl::FullyEncoded).toUtf8());
        QMetaObject::invokeMethod(
            this, [this, script] { mSettings.runScript(script); }, Qt::QueuedConnection);
        return false;
    }

private:
    PageSettings const mSettings;
};

// Runs beside the page: keeps the texts of links to scripts as they are, also where an address would change them.
QWebEngineScript KeepScriptLinks() {
    QWebEngineScript script;
    script.setInjectionPoint(QWebEngineScript::DocumentReady);
    script.setWorldId(QWebEngineScript::ApplicationWorld);
    script.setSourceCode(
        QStringLiteral("for (const link of document.querySelectorAll('a[href^=\"script:\"]'))"
                       "  link.href = 'script:' + encodeURIComponent(link.getAttribute('href').slice(7));"));
    return script;
}
}  // namespace

extern "C" Q_DECL_EXPORT QWidget* ReelwrightMakeWebView(PageSettings const& settings) {
    // It then needs no part of OpenGL that would have to be there since the program's start.
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    auto* const view = new QWebEngineView;
    // Keeps nothing on the disk.
    auto* const profile = new QWebEngineProfile(view);
    profile->setUrlRequestInterceptor(new OwnFilesOnly(settings.folder, profile));
    profile->scripts()->insert(KeepScriptLinks());
    auto* const page = new WebPage(profile, settings);
    page->setParent(profile);
    view->setPage(page);
    // The menu is that of the view around it.
    view->setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(view, &QWidget::customContextMenuRequested, view, [view](QPoint place) {
        QContextMenuEvent event(QContextMenuEvent::Mouse, view->mapToParent(place), view->mapToGlobal(place));
        QCoreApplication::sendEvent(view->parentWidget(), &event);
    });
    // The scripts of a page run in the program's own engine.
    view->settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, false);
    view->settings()->setFontFamily(QWebEngineSettings::StandardFont, settings.fontName);
    view->load(QUrl::fromLocalFile(settings.file));
    return view;
}

}  // namespace VRQSManager
