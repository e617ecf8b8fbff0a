#pragma once

#include "sorvik/public/include/source/ZUVBezierPath.h"

// Reads the text of a "d" attribute into an outline. The reader's rules for separators are its own: after a blank no
// group of numbers repeats the command.
void ReadPathData(char const* text, QOB_T_MT::CZUVBezierPath& path);

// An arc's flag: true when the number there rounds to anything but 0.
bool GetBool(char const* text, char const** end);
