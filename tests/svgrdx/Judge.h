#pragma once

#include <string>

// The part of the painted pixels in which our picture and that of rsvg-convert differ by more than 80 of 255, at 96
// x 96.
double DifferenceFromStandard(std::string const& svg);
