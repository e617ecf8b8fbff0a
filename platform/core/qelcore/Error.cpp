/*
 * Turns failures into exceptions with localized text, or into lines for a report function. A
 * broken contract is put into words once and then either thrown or reported. Reported lines and
 * exceptions caught at a border both end in ReportError, which hands them to the function from
 * SetErrorReport or else to standard error. That function is shared by all threads behind one
 * mutex.
 */
#include "platform/core/qelcore/Error.h"

#include <cstdio>
#include <memory>
#include <mutex>

#include "platform/core/qelcore/Localizer.h"

namespace qelcore::config {
namespace {
constexpr unsigned kErrorGroup = 105;
constexpr int kInvalidConversion = 21;
constexpr int kContractViolation = 25;

// Appends for example " (batchGrp!=NULL, Load, Batch.cpp:12)" to the localized sentence.
UTF8String Describe(BrokenContract const& broken) {
    return utility::UTF16to8(ZString("$$$/qelcore/utility/Error/Contract/InputContractViolation="
                                     "An input contract violation has occurred!")) +
           " (" + broken.condition + ", " + broken.function + ", " + broken.file + ":" + std::to_string(broken.line) +
           ")";
}
}  // namespace

Error::Error(ErrorLevel level, UTF8String message, unsigned group, int code)
    : mMessage(std::move(message)), mLevel(level), mGroup(group), mCode(code) {}

void ThrowError(ErrorLevel level, char const* messageKey, unsigned group, int code) {
    throw Error(level, utility::UTF16to8(ZString(messageKey)), group, code);
}

void BrokenContract::Throw() const {
    throw Error(ErrorLevel::kContract, Describe(*this), kErrorGroup, kContractViolation);
}

// Building the text can throw; the guard keeps that from ending the program through noexcept.
void BrokenContract::Report() const noexcept {
    debug::RunGuarded("contract", [&] { debug::ReportError(Describe(*this)); });
}
}  // namespace qelcore::config

namespace qelcore::utility {
void ThrowInvalidTypeConversion() {
    config::ThrowError(config::ErrorLevel::kConversion,
                       "$$$/qelcore/utility/Error/InvalidTypeConversion=Invalid type conversion.", config::kErrorGroup,
                       config::kInvalidConversion);
}
}  // namespace qelcore::utility

namespace qelcore::debug {
namespace {
using Report = std::function<void(UTF8String const& line)>;
struct Reporter {
    std::mutex mutex;
    std::shared_ptr<Report const> report;
};
// never deleted: threads that outlive the program's statics report too
Reporter& GetReporter() {
    static Reporter& reporter = *new Reporter;
    return reporter;
}
}  // namespace

void SetErrorReport(std::function<void(UTF8String const& line)> report) {
    std::scoped_lock const lock(GetReporter().mutex);
    // An empty function is stored as null, which brings standard error back. A thread already in
    // ReportError may still call the old function after this returns.
    GetReporter().report = report ? std::make_shared<Report const>(std::move(report)) : nullptr;
}

void ReportError(UTF8String const& line) noexcept {
    try {
        std::shared_ptr<Report const> report;
        {
            // Only the pointer is copied under the lock. The call comes after it, so a report may
            // itself use these functions without a deadlock.
            std::scoped_lock const lock(GetReporter().mutex);
            report = GetReporter().report;
        }
        if (report) return (*report)(line);
    } catch (...) {
        // a report that fails must not hide the error
    }
    std::fprintf(stderr, "%s\n", line.c_str());
}

void ReportException(char const* where) noexcept {
    try {
        try {
            // Throws the current exception again to learn its type. Outside a catch block this
            // would end the program.
            throw;
        } catch (std::exception const& error) {
            ReportError(UTF8String(where) + ": " + error.what());
        } catch (...) {
            ReportError(UTF8String(where) + ": unknown exception");
        }
    } catch (...) {
        std::fprintf(stderr, "%s: no memory for the report\n", where);
    }
}
}  // namespace qelcore::debug
