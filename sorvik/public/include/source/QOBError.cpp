/*
 * Carries a counted error of the graphics stack through C++ exceptions. The constructors that
 * start from an id, a text or another exception obtain a QOBError from gCore and delegate to the
 * first one, which takes over the reference and reads the text. Copies add a reference, and the
 * destructor gives one back.
 */
#include "sorvik/public/include/source/QOBError.h"

#include <cstring>
#include <new>
#include <utility>

#include "sorvik/public/include/source/CoreProcs.h"

// Without a registry there is no error to make, and the exception stays empty.
namespace QOB_T_MT {
CQOBError::CQOBError(QOBError* error) noexcept : mError(error) {
    // A null error leaves the default text "Invalid CQOBError" in place, while an error without a
    // message gets an empty text.
    if (!error) return;
    auto* const message = gCore.getMessage(error);
    mText = message ? gCore.getText(message) : "";
}
CQOBError::CQOBError(SVKErrorID id)
    : CQOBError(gCore.getCoreError ? gCore.getCoreError(static_cast<int>(id)) : nullptr) {}
CQOBError::CQOBError(std::exception const& error) : CQOBError(Create(error)) {}
CQOBError::CQOBError(char const* message, char const* component, long id, void* data, void (*dispose)(void*))
    : CQOBError(gCore.newError ? gCore.newError(message, component, id, data, dispose) : nullptr) {}
CQOBError::CQOBError(CQOBError const& other) noexcept
    : std::exception(other), mError(other.mError), mText(other.mText) {
    if (mError && gCore.addError) gCore.addError(mError);
}
CQOBError& CQOBError::operator=(CQOBError other) noexcept {
    std::swap(mError, other.mError);
    std::swap(mText, other.mText);
    return *this;
}
CQOBError::~CQOBError() {
    if (mError && gCore.releaseError) gCore.releaseError(mError);
}

void CQOBError::ThrowError(SVKErrorID id) { throw CQOBError(id); }
void CQOBError::ThrowError(char const* message, char const* component, long id, void* data, void (*dispose)(void*)) {
    throw CQOBError(message, component, id, data, dispose);
}
QOBError* CQOBError::Create(std::exception const& error) {
    return gCore.newError ? gCore.newError(error.what(), kCoreComponent, 0, nullptr, nullptr) : nullptr;
}

bool CQOBError::Matches(char const* component, long id) const noexcept {
    // With no error to ask, only the empty component with id 0 matches. Matches("QOB", 0) is
    // therefore false for an empty exception.
    if (!mError || !gCore.getComponent) return !*component && id == 0;
    auto* const own = gCore.getComponent(mError);
    return own && !std::strcmp(gCore.getText(own), component) && gCore.getID(mError) == id;
}

void QOBThrowError(QOBError* error) {
    // The local exception owns the reference from here on, so it is also released when
    // std::bad_alloc is thrown in its place.
    CQOBError exception(error);
    if (exception.Matches(kCoreComponent, kOutOfMemoryError)) throw std::bad_alloc();
    throw exception;
}

// NewerOrOlder recognises this pair, "QOB" with id 0, as the sign to try the older proc. Changing
// either value here would end that fallback.
void QOBThrowMissingInterfaceError() { CQOBError::ThrowError("Missing Interface", "QOB", 0); }
}  // namespace QOB_T_MT
