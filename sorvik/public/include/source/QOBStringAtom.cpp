/*
 * Keeps a counted reference to a text atom together with a pointer to its characters. Copies share
 * both and add a reference, assignment swaps with a by-value copy, and the destructor releases.
 * ToHex and operator+ build their text first and then make a new atom from it.
 */
#include "sorvik/public/include/source/QOBStringAtom.h"

#include <cstdint>
#include <cstdio>
#include <new>
#include <string>
#include <utility>

#include "sorvik/public/include/source/Client.h"
#include "sorvik/public/include/source/CoreProcs.h"

namespace QOB_T_MT {
CQOBStringAtom::CQOBStringAtom(char const* text) : mAtom(Call(String::NewStringAtom, text)) {
    if (!mAtom) throw std::bad_alloc();
    mText = Call(String::GetCString, mAtom);
}
CQOBStringAtom::CQOBStringAtom(QOBStringAtom* atom, bool adopt) : mAtom(atom) {
    if (!atom) return;
    // Without adopt the caller keeps its reference and this object adds one; with adopt it takes
    // over the caller's.
    if (!adopt && gCore.addAtom) gCore.addAtom(atom);
    mText = Call(String::GetCString, atom);
}
CQOBStringAtom::CQOBStringAtom(CQOBStringAtom const& other) : mAtom(other.mAtom), mText(other.mText) {
    if (mAtom && gCore.addAtom) gCore.addAtom(mAtom);
}
CQOBStringAtom& CQOBStringAtom::operator=(CQOBStringAtom other) noexcept {
    std::swap(mAtom, other.mAtom);
    std::swap(mText, other.mText);
    return *this;
}
CQOBStringAtom::~CQOBStringAtom() {
    if (mAtom && gCore.releaseAtom) gCore.releaseAtom(mAtom);
}

CQOBStringAtom CQOBStringAtom::ToHex(void const* pointer) {
    // Room for "0x", 16 digits and the terminator: the address 0x1234 becomes
    // "0x0000000000001234".
    char text[2 + 16 + 1];
    std::snprintf(text, sizeof text, "0x%016jx",
                  static_cast<std::uintmax_t>(reinterpret_cast<std::uintptr_t>(pointer)));
    return CQOBStringAtom(text);
}

CQOBStringAtom CQOBStringAtom::operator+(CQOBStringAtom const& other) const {
    if (!mText || !other.mText) CQOBError::ThrowError("Memory Copy Error", "", 0);
    return CQOBStringAtom((std::string(mText) + other.mText).c_str());
}
}  // namespace QOB_T_MT
