#pragma once

#include <functional>

#include "platform/core/ShortNames.h"

// 0 when there are pages in that language, or else in English.
int InitializeZorvaneHelpClient(char const* helpID, UTF16String const& language);
// Shows resources/help/<language>/<page>.html, such as "ZH_HOME", in the browser. 0 when there is such a page.
// `hasNone` is called later, on the main thread, when this computer has no browser.
int DisplayZorvaneHelpClientPage(char const* page, std::function<void()> hasNone);
