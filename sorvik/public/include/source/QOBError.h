#pragma once

#include <exception>

#include "platform/graphics/QOB/Procs.h"

namespace QOB_T_MT {
enum class SVKErrorID : int { kGeneric = kGenericError, kOutOfMemory = kOutOfMemoryError };

// An error of the graphics stack as an exception. Holds one reference to it.
class CQOBError : public std::exception {
public:
    CQOBError() noexcept = default;
    explicit CQOBError(QOBError* error) noexcept;  // takes over the caller's reference
    explicit CQOBError(SVKErrorID id);
    explicit CQOBError(std::exception const& error);
    CQOBError(char const* message, char const* component, long id, void* data = nullptr,
              void (*dispose)(void*) = nullptr);
    CQOBError(CQOBError const& other) noexcept;
    CQOBError& operator=(CQOBError other) noexcept;
    ~CQOBError() override;

    [[noreturn]] static void ThrowError(SVKErrorID id);
    [[noreturn]] static void ThrowError(char const* message, char const* component, long id, void* data = nullptr,
                                        void (*dispose)(void*) = nullptr);
    static QOBError* Create(std::exception const& error);  // for the caller to release

    char const* what() const noexcept override { return mText; }
    bool Matches(char const* component, long id) const noexcept;
    QOBError* Get() const { return mError; }  // lent

private:
    QOBError* mError = nullptr;
    char const* mText = "Invalid CQOBError";  // the error's own, readable also after leaving the registry
};

// A size that no memory can hold, or an interface that some classes cannot do without.
class SVKException : public std::exception {
public:
    explicit SVKException(char const* text) : mText(text) {}
    char const* what() const noexcept override { return mText; }

private:
    char const* mText;
};

// Throws std::bad_alloc for the core's lack of memory, CQOBError for all others. Takes over the caller's reference.
[[noreturn]] void QOBThrowError(QOBError* error);
[[noreturn]] void QOBThrowMissingInterfaceError();
}  // namespace QOB_T_MT
