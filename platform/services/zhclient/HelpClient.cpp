/*
 * Finds the folder of help pages for a language, then opens single pages from it in the default
 * application, so initialisation has to come first.
 */
#include "platform/services/zhclient/HelpClient.h"

#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/File.h"

namespace {
Dir sPages;
}

int InitializeZorvaneHelpClient(char const*, UTF16String const& language) {
    Dir const help(qelcore::filesupport::commondirs::ResourcesDir(), u"help");
    // The folder is assigned before it is tested, so after a failure sPages holds the last one
    // tried.
    for (UTF16String const& code : {language, UTF16String(u"en_us")})
        if (sPages = Dir(help, code); !code.empty() && sPages.Exists()) return 0;
    return 1;
}

int DisplayZorvaneHelpClientPage(char const* page, std::function<void()> hasNone) {
    File const file(sPages.FullPath() + u"/" + qelcore::utility::UTF8to16(page) + u".html");
    if (!file.Exists()) return 1;
    qelcore::utility::OpenFileInDefaultApplication(file.FullPath(), std::move(hasNone));
    return 0;
}
