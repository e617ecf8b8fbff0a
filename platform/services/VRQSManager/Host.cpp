#include "platform/services/VRQSManager/Host.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>

#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/VRQSManager/native/HostState.h"

namespace VRQSManager {
namespace {
void RegisterExtensions() {
    Host& host = GetHost();
    PinweldHostData const& program = host.settings.hostData;
    std::erase_if(host.installed, [&](InstalledExtension const& installed) {
        PinweldExtensionData data{installed.name.c_str(), installed.page.c_str(), installed.width, installed.height};
        std::string const folder = qelcore::utility::UTF16to8(installed.folder.FullPath());
        bool const refused = program.registerExtension(installed.id.c_str(), folder.c_str(), &data) != 0;
        if (refused)
            qelcore::debug::ReportError("The extension in " + folder + " is passed over: another one has the id " +
                                        installed.id);
        return refused;
    });
}

void SetUpMenu() {
    Host& host = GetHost();
    PinweldHostData const& program = host.settings.hostData;
    std::vector<PinweldMenuItem> items;
    for (InstalledExtension const& installed : host.installed)
        for (auto const& command : installed.commands)
            items.push_back({command.title.c_str(), installed.id.c_str(), command.script.c_str(), nullptr});
    if (items.empty()) return;
    program.setPanelMenu(nullptr, nullptr, MakeMenu(std::move(items)).data());
    for (InstalledExtension const& installed : host.installed) {
        File const page(installed.folder.FullPath() + u"/" + qelcore::utility::UTF8to16(installed.page));
        if (page.Exists()) continue;
        qelcore::debug::ReportError("The extension " + installed.id +
                                    " has no page: " + qelcore::utility::UTF16to8(page.FullPath()));
        for (auto const& command : installed.commands)
            program.updateMenuItem(installed.id.c_str(), command.title.c_str(), false, false);
    }
}

// Scripts find it as host.userID.
void TellUser(std::string const& id) {
    Host& host = GetHost();
    char const* user = nullptr;
    std::string const now = host.settings.hostData.getCurrentUserID(&user) == 0 && user ? user : "";
    if (now == host.knownUser) return;
    host.knownUser = now;
    std::string const quoted =
        QJsonDocument(QJsonArray{QString::fromStdString(now)}).toJson(QJsonDocument::Compact).toStdString();
    char const* result = nullptr;
    host.settings.hostData.evalScript(id.c_str(), ("var host = {userID: " + quoted + "[0]};").c_str(), &result);
}
}  // namespace

Host& GetHost() {
    static Host host;
    return host;
}

void Initialize(HostSettings settings) {
    Host& host = GetHost();
    host = {};
    host.settings = std::move(settings);
    host.isOn = true;
    host.installed = ReadInstalledExtensions(Dir(qelcore::utility::UTF8to16(host.settings.hostData.extensionsFolder)));
    host.settings.hostData.extensionsFolder = nullptr;
    RegisterExtensions();
    SetUpMenu();
}

void AttachApplication(Ptr<IApplication> application) { GetHost().application = std::move(application); }

void Terminate() {
    Host& host = GetHost();
    for (InstalledExtension const& installed : host.installed)
        host.settings.hostData.unregisterExtension(installed.id.c_str());
    host = {};
    // At the end of the program no event loop deletes the pages, and Qt's web engine must not end before them.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

bool IsVRQSEnabled() { return GetHost().isOn; }

int GetCurrentUserID(char const** id) {
    static std::string user;
    user = qelcore::utility::UTF16to8(RWT::foundation::CPreferences::GetCurrentUser());
    *id = user.c_str();
    return user.empty() ? 0 : 1;
}

Ptr<IMenu> GetApplicationMenu() { return GetHost().menu; }

void RunExtensionScript(std::string const& id, std::string const& script, std::string const& file) {
    qelcore::threads::AsyncCallFromMainThread([id, script, name = file.empty() ? id : id + "/" + file] {
        auto const found = GetHost().extensions.find(id);
        if (found == GetHost().extensions.end()) return;
        found->second->PutOwnScriptsFirst();
        TellUser(id);
        char const* result = nullptr;
        GetHost().settings.hostData.evalScript(name.c_str(), script.c_str(), &result);
    });
}

}  // namespace VRQSManager
