#pragma once

#include <string>
#include <vector>

// What the readers of images and style sheets share. Numbers are written with a point, whatever the user's locale says.

// The number at the start of the text, after white space; 0 when there is none.
float ReadNumber(char const* text);

// The same, but no white space is passed over, and `end` tells where the number ends. No sign is taken for an exponent.
float local_strtof(char const* text, char const** end);

// Numbers between blanks and commas. A separator at the end adds a 0; the first character that begins no number ends
// the list.
std::vector<float> ReadNumberList(char const* text);

// A whole number, cut off at the first other character.
int ReadInteger(char const* text);

// What stands between the delimiters, without empty pieces.
std::vector<std::string> Pieces(std::string const& text, char const* delimiters);

// Tabs and line breaks fall out, so that they join what stands before and after them.
std::string WithoutLineBreaks(char const* text);
