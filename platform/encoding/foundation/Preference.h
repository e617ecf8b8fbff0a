#pragma once

// Apart from PreferenceKeys.h, so that a new key compiles only the sources that read some.
namespace RWT::foundation {
// What belongs to this computer, such as a place on its disks, is shared by all its users, and no account carries it to
// another one.
enum PreferenceOwner { kOfTheUser, kOfThisComputer };

// Something that the user can choose. T: bool, std::int32_t, double, UTF8String or UTF16String.
template <class T> struct Preference {
    char const* name;  // in stored files, so it keeps its spelling
    T usual{};         // until he has chosen
    PreferenceOwner owner = kOfTheUser;
};
}  // namespace RWT::foundation
