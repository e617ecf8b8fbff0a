#pragma once

#include "platform/core/ShortNames.h"

// 0 when there are pages in that language, or else in English.
int InitializeZorvaneHelpClient(char const* helpID, UTF16String const& language);
// Shows resources/help/<language>/<page>.html, such as "ZH_HOME", in a window of its own. 0 when it is shown.
int DisplayZorvaneHelpClientPage(char const* page);
