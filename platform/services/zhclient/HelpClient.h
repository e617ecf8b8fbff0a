#pragma once

#include "platform/core/ShortNames.h"

// 0: there are pages in that language or in English
int InitializeZorvaneHelpClient(char const* helpID, UTF16String const& language);
// "ZH_HOME": resources/help/<language>/ZH_HOME.html, in a window of its own; 0: shown
int DisplayZorvaneHelpClientPage(char const* page);
