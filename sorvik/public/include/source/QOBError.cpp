#include "sorvik/public/include/source/QOBError.h"

#include <cstring>
#include <new>
#include <utility>

#include "sorvik/public/include/source/Client.h"

namespace QOB_T_MT {
namespace {
// Errors are made while others are reported: without a registry there is none to make, and the exception stays empty.
template <class... Args> QOBError* Make(Proc<QOBError*(Args...)> proc, std::type_identity_t<Args>... args) {
    auto* const function = Find(proc);
    return function ? function(args...) : nullptr;
}
}  // namespace

CQOBError::CQOBError(QOBError* error) noexcept : mError(error) {
    if (!error || !Find(Error::GetErrorMessage)) return;
    auto* const message = Call(Error::GetErrorMessage, error);
    mText = message ? Call(String::GetCString, message) : "";
}
CQOBError::CQOBError(SVKErrorID id) : CQOBError(Make(Error::GetCoreError, static_cast<int>(id))) {}
CQOBError::CQOBError(std::exception const& error) : CQOBError(Create(error)) {}
CQOBError::CQOBError(char const* message, char const* component, long id, void* data, void (*dispose)(void*))
    : CQOBError(Make(Error::NewError, message, component, id, data, dispose)) {}
CQOBError::CQOBError(CQOBError const& other) noexcept
    : std::exception(other), mError(other.mError), mText(other.mText) {
    if (mError) AddReference(mError);
}
CQOBError& CQOBError::operator=(CQOBError other) noexcept {
    std::swap(mError, other.mError);
    std::swap(mText, other.mText);
    return *this;
}
CQOBError::~CQOBError() {
    if (mError) ReleaseReference(mError);
}

void CQOBError::ThrowError(SVKErrorID id) { throw CQOBError(id); }
void CQOBError::ThrowError(char const* message, char const* component, long id, void* data, void (*dispose)(void*)) {
    throw CQOBError(message, component, id, data, dispose);
}
QOBError* CQOBError::Create(std::exception const& error) {
    return Make(Error::NewError, error.what(), kCoreComponent, 0, nullptr, nullptr);
}

bool CQOBError::Matches(char const* component, long id) const noexcept {
    if (!mError || !Find(Error::GetComponent)) return !*component && id == 0;
    auto* const own = Call(Error::GetComponent, mError);
    return own && !std::strcmp(Call(String::GetCString, own), component) && Call(Error::GetID, mError) == id;
}

void QOBThrowError(QOBError* error) {
    CQOBError exception(error);
    if (exception.Matches(kCoreComponent, kOutOfMemoryError)) throw std::bad_alloc();
    throw exception;
}

void QOBThrowMissingInterfaceError() { CQOBError::ThrowError("Missing Interface", "QOB", 0); }
}  // namespace QOB_T_MT
