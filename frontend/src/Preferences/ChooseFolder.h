#pragma once

#include "platform/core/ShortNames.h"

namespace RWT::Frontend {

// Empty: the user wants none.
UTF16String ChooseFolder(UTF16String const& start);

}  // namespace RWT::Frontend
