#include "sorvik/public/include/source/Client.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <string>

#include "sorvik/public/include/source/CoreProcs.h"
#include "sorvik/public/include/source/QOBStringAtom.h"

namespace QOB_T_MT {
namespace {
constexpr std::size_t kRows = std::size(kProcNames);

// No interface was ever looked up under this count, so nobody takes old functions for valid after leaving.
constexpr std::uint64_t kNotJoined = std::numeric_limits<std::uint64_t>::max();

struct {
    QOBLookup lookup = nullptr;  // null: not joined
    bool joining = false;        // while joining, a missing name is no error yet
    std::uint64_t const* unregisterCount = &kNotJoined;
    void (*reportError)(char const*) = nullptr;
    int (*registerProc)(char const*, char const*, char const*, void*) = nullptr;
    void (*unregisterInterface)(char const*) = nullptr;
    int (*isMultiThreaded)() = nullptr;
} sRegistry;

// The functions by row, and for each interface the count at its look-up: 0 when there was none since joining.
void* sFunctions[kRows];
std::uint64_t sCounts[kRows];

// These keep the functions that they had first, whatever goes later.
constexpr std::size_t kLookedUpOnce[] = {FirstRow("RDXNewHalftoneListInterface"), FirstRow("GPLineUtilsInterface"),
                                         FirstRow("NewGPLineSegmentInterface")};

template <class Function> bool GetOwnProc(Function*& function, char const* name) {
    function = reinterpret_cast<Function*>(sRegistry.lookup("QOB", name, name));
    return function;
}

bool GetOwnProcs() {
    std::uint64_t* (*getUnregisterCountAddress)() = nullptr;
    bool const complete = GetOwnProc(sRegistry.registerProc, "QOBRegisterProcAddress") &
                          GetOwnProc(sRegistry.reportError, "QOBReportError") &
                          GetOwnProc(sRegistry.unregisterInterface, "QOBUnregisterInterface") &
                          GetOwnProc(getUnregisterCountAddress, "QOBGetUnregisterCountAddr") &
                          GetOwnProc(sRegistry.isMultiThreaded, "QOBIsMultiThreaded");
    if (complete) sRegistry.unregisterCount = getUnregisterCountAddress();
    return complete;
}

// Errors can only be made when all of this is there.
bool LoadCore() {
    for (std::size_t const first : {Container::AddRef.first, Error::AddRef.first, String::AddRef.first})
        if (!LoadInterface(first)) return false;
    gCore = {.addObject = Find(Container::AddRef),
             .releaseObject = Find(Container::Release),
             .newError = Find(Error::NewError),
             .getCoreError = Find(Error::GetCoreError),
             .addError = Find(Error::AddRef),
             .releaseError = Find(Error::Release),
             .getMessage = Find(Error::GetErrorMessage),
             .getComponent = Find(Error::GetComponent),
             .getID = Find(Error::GetID),
             .addAtom = Find(String::AddRef),
             .releaseAtom = Find(String::DeleteStringAtom),
             .getText = Find(String::GetCString)};
    if (!CQOBError(SVKErrorID::kGeneric).Get()) return false;
    if (!LoadInterface(Memory::Alloc.first)) QOBThrowMissingInterfaceError();
    return true;
}

[[noreturn]] void ThrowMissingProc(std::string const& interfaceName, char const* method) {
    CQOBError::ThrowError((interfaceName + " has no " + method).c_str(), "QOB", 0);
}

bool Look(std::size_t row) {
    auto const& name = kProcNames[row];
    sFunctions[row] = sRegistry.lookup ? sRegistry.lookup(name.interfaceName, name.method, name.proc) : nullptr;
    if (!sFunctions[row] && sRegistry.lookup && !sRegistry.joining) ThrowMissingProc(name.interfaceName, name.method);
    return sFunctions[row];
}
}  // namespace

CoreProcs gCore;

bool QOBClientInit(QOBLookup lookup) {
    if (sRegistry.lookup) return true;
    if (!lookup) return false;
    // Whatever goes wrong below, the next attempt begins anew.
    struct Attempt {
        ~Attempt() {
            if (!joined) QOBClientTerminate();
        }
        bool joined = false;
    } attempt;
    sRegistry.lookup = lookup;
    sRegistry.joining = true;
    if (!GetOwnProcs() || !LoadCore()) return false;
    sRegistry.joining = false;
    return attempt.joined = true;
}

void QOBClientTerminate() {
    sRegistry.lookup = nullptr;
    sRegistry.unregisterCount = &kNotJoined;
    std::ranges::fill(sCounts, 0);
}

void QOBClientKill() {
    QOBClientTerminate();
    gCore = {};
}

void** LoadInterface(std::size_t first) {
    std::uint64_t const count = *sRegistry.unregisterCount;
    if (sCounts[first] == count || (sCounts[first] && std::ranges::count(kLookedUpOnce, first)))
        return sFunctions + first;
    std::size_t end = first;
    while (end < kRows && SameText(kProcNames[end].interfaceName, kProcNames[first].interfaceName)) ++end;
    while (end > first)
        if (!Look(--end)) return nullptr;
    sCounts[first] = count;
    return sFunctions + first;
}

void* QOBQueryProcAddress(char const* interfaceName, char const* method, char const* proc) {
    return sRegistry.lookup ? sRegistry.lookup(interfaceName, method, proc) : nullptr;
}
void* QOBGetProcAddress(char const* interfaceName, char const* method, char const* proc) {
    void* const function = QOBQueryProcAddress(interfaceName, method, proc);
    if (!function && sRegistry.lookup) ThrowMissingProc(interfaceName, method);
    return function;
}
int QOBRegisterProcAddress(char const* interfaceName, char const* method, char const* proc, void* address) {
    return sRegistry.lookup ? sRegistry.registerProc(interfaceName, method, proc, address) : 0;
}
bool QOBRegisterProcTable(_t_QOBFTabRegEntry const* entries, int count, char const* interfaceName) {
    return std::all_of(entries, entries + count, [&](auto const& entry) {
        return QOBRegisterProcAddress(interfaceName, entry.method, entry.proc, entry.address);
    });
}
void QOBUnregisterInterface(char const* interfaceName) {
    if (sRegistry.lookup) sRegistry.unregisterInterface(interfaceName);
}
void QOBReportError(char const* text) {
    if (sRegistry.lookup) sRegistry.reportError(text);
}
int QOBIsMultiThreaded() { return sRegistry.lookup ? sRegistry.isMultiThreaded() : 0; }

void* FindMethod(QOBContainer* object, std::size_t row) {
    void* method = nullptr;
    if (object)
        Call(Container::GetMethod, &method, object, CQOBStringAtom(kProcNames[row].method),
             CQOBStringAtom(kProcNames[row].proc), 0);
    if (!method) ThrowInvalidContainerException();
    return method;
}

void ThrowInvalidContainerException() { CQOBError::ThrowError("invalid container", "", 0); }

void AddReference(QOBContainer* object) {
    if (gCore.addObject && !gCore.addObject(object)) ThrowInvalidContainerException();
}
void ReleaseReference(QOBContainer* object) noexcept {
    if (gCore.releaseObject) gCore.releaseObject(object);
}

QOBContainerBaseGeneric::QOBContainerBaseGeneric(QOBContainer* object) : Handle(object) {
    if (!object) ThrowInvalidContainerException();
}
}  // namespace QOB_T_MT

using namespace QOB_T_MT;

namespace {
// The count of the last registry. The next one begins above it.
std::uint64_t sLastCount = 0;

QOBLookup Join(QOBLookup lookup) {
    struct Attempt {
        ~Attempt() {
            if (started && !joined) sLastCount = QOBTerminate();
        }
        bool started;
        bool joined;
    } attempt{lookup != nullptr, false};
    attempt.joined = lookup && QOBClientInit(lookup);
    return attempt.joined ? lookup : nullptr;
}
}  // namespace

QOBLookup QOBHostInit(void* a, void* b, void* c) {
    return Join(QOBInitialize3(a, b, nullptr, nullptr, nullptr, nullptr, c, ++sLastCount));
}

QOBLookup QOBSuballocHostInit(void* a, void* b, void* c, void* d, void* e) {
    return Join(QOBInitialize3(nullptr, nullptr, a, b, c, d, e, ++sLastCount));
}

std::uint64_t QOBHostTerminate() {
    QOBClientKill();
    return sLastCount = QOBTerminate();
}
