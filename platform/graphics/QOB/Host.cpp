/*
 * Keeps function addresses under names and gives clients one lookup for them. QOBInitialize3
 * enters the registry's own procs, fills the names of the "QOB" interfaces with functions that
 * throw, and lets the core put its real ones in their place. Removing functions raises the count,
 * by which clients see that addresses they kept may be old.
 */
#include "platform/graphics/QOB/Host.h"

#include <array>
#include <iterator>
#include <map>
#include <string>
#include <utility>

#include "platform/core/qelcore/Error.h"
#include "platform/graphics/QOB/Object.h"

namespace QOB_T_MT {
namespace {
// Clients keep pointers to the count and call functions until the very end of the process: neither ever goes.
std::uint64_t sUnregisterCount = 1;
bool sRunning = false;

using Functions = std::map<std::string, void*, std::less<>>;

Functions& Registry() {
    static auto& functions = *new Functions;
    return functions;
}

std::string Key(char const* interfaceName, char const* method, char const* proc) {
    // The spaces keep the parts apart: "QOB", "QOBReportError" and "QOBReportError" give "QOB
    // QOBReportError QOBReportError".
    return std::string(interfaceName) + ' ' + method + ' ' + proc;
}

void* Lookup(char const* interfaceName, char const* method, char const* proc) {
    auto const found = Registry().find(Key(interfaceName, method, proc));
    return found == Registry().end() ? nullptr : found->second;
}

int Register(char const* interfaceName, char const* method, char const* proc, void* address) {
    // Gives 1 for a new entry, and 0 for a null address or a name already taken, whose function
    // stays.
    return address && Registry().emplace(Key(interfaceName, method, proc), address).second;
}

// The registry's own procs stand in it under "QOB".
template <class Function> void RegisterOwn(char const* name, Function function) {
    // The plus turns a lambda without captures into a plain function pointer, which the cast
    // needs.
    Register("QOB", name, name, reinterpret_cast<void*>(+function));
}

void Erase(std::string_view beginning) {
    // The map is sorted, so all keys with this beginning stand together from here on.
    auto const first = Registry().lower_bound(beginning);
    auto last = first;
    while (last != Registry().end() && last->first.starts_with(beginning)) ++last;
    Registry().erase(first, last);
    // Rises even when nothing was found to erase.
    ++sUnregisterCount;
}

[[noreturn]] void ThrowNotBuilt(ProcName const& name) {
    throw std::logic_error(std::string(name.interfaceName) + ": " + name.method + " is not built");
}
template <std::size_t row> [[noreturn]] void NotBuilt() { ThrowNotBuilt(kProcNames[row]); }

// A function for each name, so that the caller learns which one he lacks.
template <std::size_t... rows> constexpr auto NotBuiltByRow(std::index_sequence<rows...>) {
    return std::array{&NotBuilt<rows>...};
}
constexpr auto kNotBuilt = NotBuiltByRow(std::make_index_sequence<std::size(kProcNames)>());
}  // namespace

void ProvideFunction(std::size_t row, void* function) {
    auto const& name = kProcNames[row];
    // Unlike Register, this replaces what is there, which is how a real function takes the place
    // of a throwing one.
    Registry().insert_or_assign(Key(name.interfaceName, name.method, name.proc), function);
}

void ProvideNothing(std::string_view interfaces) {
    // Register does not overwrite, so a proc that is already provided keeps its function. The rows
    // of kNotBuilt match those of kProcNames.
    for (std::size_t row = 0; row < std::size(kProcNames); ++row) {
        auto const& name = kProcNames[row];
        if (std::string_view(name.interfaceName).starts_with(interfaces))
            Register(name.interfaceName, name.method, name.proc, reinterpret_cast<void*>(kNotBuilt[row]));
    }
}

void Withdraw(std::string_view interfaces) { Erase(interfaces); }
}  // namespace QOB_T_MT

using namespace QOB_T_MT;

QOBLookup QOBInitialize3(void*, void*, void*, void*, void*, void*, void*, std::uint64_t firstUnregisterCount) {
    if (sRunning) return nullptr;
    sRunning = true;
    sUnregisterCount = firstUnregisterCount;
    RegisterOwn("QOBRegisterProcAddress", &Register);
    RegisterOwn("QOBReportError", [](char const* text) { qelcore::debug::ReportError(text); });
    // The space ends the name: "QOBA " erases the procs of QOBA but not those of QOBAB. Withdraw
    // adds none and takes every interface that begins so.
    RegisterOwn("QOBUnregisterInterface", [](char const* interfaceName) { Erase(std::string(interfaceName) + ' '); });
    RegisterOwn("QOBGetUnregisterCountAddr", [] { return &sUnregisterCount; });
    RegisterOwn("QOBIsMultiThreaded", [] { return 0; });
    ProvideNothing("QOB");
    ProvideCore();
    return &Lookup;
}

std::uint64_t QOBTerminate() {
    Registry().clear();
    sRunning = false;
    // The count is returned as it stands; the caller has to pass a higher one to the next start.
    return sUnregisterCount;
}

QOBLookup QOBGetGetProcAddress() { return sRunning ? &Lookup : nullptr; }
