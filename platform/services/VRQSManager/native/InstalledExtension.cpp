#include "platform/services/VRQSManager/native/InstalledExtension.h"

#include <QFile>
#include <QRegularExpression>
#include <algorithm>
#include <filesystem>
#include <pugixml.hpp>
#include <stdexcept>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/services/VRQSManager/native/Page.h"
#include "platform/toolkit/native/Native.h"

namespace VRQSManager {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using qelui::native::ToQt;

namespace {
// Empty when it cannot be read. A pipe or an endless file does not hold up the program.
std::string ReadText(File const& file) {
    constexpr std::size_t kLargest = 16 << 20;
    std::string text;
    qelcore::filesupport::ReadAll(file, kLargest, text);
    return text;
}

std::vector<InstalledExtension::Entry> ReadEntries(pugi::xml_node const& extension, char const* kind) {
    std::vector<InstalledExtension::Entry> entries;
    for (pugi::xml_node const entry : extension.children(kind))
        if (std::string const title = entry.attribute("title").value(); !title.empty())
            entries.push_back({title, entry.attribute("script").value()});
    return entries;
}

int ReadSize(pugi::xml_attribute const& size) { return std::clamp(size.as_int(400), 1, 10000); }

InstalledExtension ReadExtension(Dir const& folder) {
    pugi::xml_document document;
    std::string const text = ReadText(File(folder.FullPath() + u"/extension.xml"));
    auto const result = document.load_buffer(text.data(), text.size());
    if (!result) throw std::runtime_error(result.description());
    pugi::xml_node const extension = document.child("extension");
    InstalledExtension installed{extension.attribute("id").value(), extension.attribute("name").value(),
                                 extension.attribute("page").value(), folder};
    if (!qelcore::utility::FileUtils::IsPlainFileName(UTF8to16(installed.id)))
        throw std::runtime_error("its id is no plain name");
    // A page that is not there yet only disables the entries.
    auto const page = std::filesystem::path(installed.page).lexically_normal();
    QString const file = ToQt(folder.FullPath() + u"/" + UTF8to16(installed.page));
    bool const leaves = page.empty() || page.is_absolute() || *page.begin() == "..";
    if (leaves || (QFile::exists(file) && !LiesInFolder(file, ToQt(folder.FullPath()))))
        throw std::runtime_error("its page does not lie in its folder");
    installed.width = ReadSize(extension.attribute("width"));
    installed.height = ReadSize(extension.attribute("height"));
    installed.commands = ReadEntries(extension, "command");
    installed.items = ReadEntries(extension, "item");
    return installed;
}
}  // namespace

std::vector<InstalledExtension> ReadInstalledExtensions(Dir const& folder) {
    namespace fs = std::filesystem;
    std::vector<fs::path> places;
    std::error_code ignored;
    for (auto place = fs::directory_iterator(UTF16to8(folder.FullPath()), ignored); place != fs::directory_iterator();
         place.increment(ignored))
        if (place->is_directory(ignored)) places.push_back(place->path());
    std::ranges::sort(places);

    std::vector<InstalledExtension> installed;
    for (fs::path const& place : places) {
        try {
            installed.push_back(ReadExtension(Dir(UTF8to16(place.string()))));
        } catch (std::exception const& error) {
            qelcore::debug::ReportError("The extension in " + place.string() + " is passed over: " + error.what());
        }
    }
    return installed;
}

std::vector<PageScript> ReadPageScripts(File const& page, Dir const& folder) {
    // What stands in a comment does not count.
    static QRegularExpression const element(
        QStringLiteral("<!--.*?-->|<script\\b(?<attributes>[^>]*)>(?<text>.*?)</script\\s*>"),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    static QRegularExpression const source(QStringLiteral("\\bsrc\\s*=\\s*[\"']?(?<file>[^\"'\\s>]+)"),
                                           QRegularExpression::CaseInsensitiveOption);
    std::vector<PageScript> scripts;
    QString const html = QString::fromStdString(ReadText(page));
    for (auto matches = element.globalMatch(html); matches.hasNext();) {
        auto const match = matches.next();
        QString name = ToQt(page.Name()), text = match.captured(QStringLiteral("text"));
        auto const named = source.match(match.captured(QStringLiteral("attributes")));
        if (named.hasMatch()) {
            name = named.captured(QStringLiteral("file"));
            QString const file = ToQt(page.Parent().FullPath()) + u'/' + name;
            text = LiesInFolder(file, ToQt(folder.FullPath()))
                       ? QString::fromStdString(ReadText(File(qelui::native::FromQt(file))))
                       : QString();
        }
        if (text.trimmed().isEmpty()) continue;
        if (!named.hasMatch()) {
            auto const above = QStringView(html).first(match.capturedStart(QStringLiteral("text")));
            text.prepend(QString(above.count(u'\n'), u'\n'));
        }
        scripts.push_back({name.toStdString(), qelui::native::FromQt(text)});
    }
    return scripts;
}

}  // namespace VRQSManager
