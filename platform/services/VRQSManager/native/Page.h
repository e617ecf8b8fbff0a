#pragma once

#include <QFileInfo>
#include <QString>
#include <QWidget>
#include <functional>

namespace VRQSManager {

struct PageSettings {
    QString file;
    // Nothing from outside of it is shown.
    QString folder;
    // Of texts that have none of their own.
    QString fontName;
    float fontSize = 0;
    // The user follows a link such as "script:addToday()".
    std::function<void(QString const& script)> runScript;
};

// A view of the page. The web view where it is installed, and Qt's simple one for root, whom the web view refuses.
QWidget* MakePageView(PageSettings const& settings);

// What the module of the web view offers, by this name.
using MakeWebViewFunction = QWidget* (*)(PageSettings const& settings);
inline constexpr char const* kMakeWebView = "ReelwrightMakeWebView";

// With all links followed.
inline bool LiesInFolder(QString const& file, QString const& folder) {
    QString const real = QFileInfo(file).canonicalFilePath();
    return !real.isEmpty() && real.startsWith(QFileInfo(folder).canonicalFilePath() + u'/');
}

}  // namespace VRQSManager
