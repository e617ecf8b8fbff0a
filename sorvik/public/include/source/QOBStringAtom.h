#pragma once

#include <new>

#include "platform/graphics/QOB/Procs.h"

namespace QOB_T_MT {
// A text that the registry keeps once: equal texts are the same atom.
class CQOBStringAtom {
public:
    CQOBStringAtom() = default;                 // no atom, no text
    explicit CQOBStringAtom(char const* text);  // std::bad_alloc when none comes back
    explicit CQOBStringAtom(QOBStringAtom* atom, bool adopt = false);
    CQOBStringAtom(CQOBStringAtom const& other);
    CQOBStringAtom& operator=(CQOBStringAtom other) noexcept;
    ~CQOBStringAtom();

    [[noreturn]] static void ThrowBadAlloc() { throw std::bad_alloc(); }
    static CQOBStringAtom ToHex(void const* pointer);
    CQOBStringAtom operator+(CQOBStringAtom const& other) const;

    operator QOBStringAtom*() const { return mAtom; }
    char const* Text() const { return mText; }

private:
    QOBStringAtom* mAtom = nullptr;
    char const* mText = nullptr;
};
}  // namespace QOB_T_MT
