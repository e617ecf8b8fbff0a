#pragma once

#include "platform/core/ShortNames.h"

namespace BE {
enum class Decodes { kNothing, kPictures, kSound };
// By the name under which it complains. Any thread.
Decodes WhatDecodes(UTF8String const& name);
}  // namespace BE
