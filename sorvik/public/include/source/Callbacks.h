#pragma once

#include <memory>
#include <new>

#include "sorvik/public/include/source/Client.h"
#include "sorvik/public/include/source/CoreProcs.h"

// The functions through which the graphics stack calls objects of the program.
namespace QOB_T_MT {
// Objects that are made with new and that the stack deletes when it is done.
class CQOBVirtualClientBase {
public:
    virtual ~CQOBVirtualClientBase() = default;
};
void QOBDeleteVirtualClientBase(CQOBVirtualClientBase* object);

inline QOBError* CoreError(SVKErrorID id) {
    return gCore.getCoreError ? gCore.getCoreError(static_cast<int>(id)) : nullptr;
}

// No exception may cross into the stack. Where the stack takes an error, the exception becomes one.
template <class Function> QOBError* Guarded(Function&& call) noexcept {
    try {
        call();
        return nullptr;
    } catch (CQOBError const& error) {
        return gCore.addError ? gCore.addError(error.Get()) : nullptr;
    } catch (std::bad_alloc const&) {
        return CoreError(SVKErrorID::kOutOfMemory);
    } catch (...) {
        return CoreError(SVKErrorID::kGeneric);
    }
}

// Where it takes none, the answer is nothing.
template <class Function> auto Quiet(Function&& call) noexcept -> decltype(call()) {
    try {
        return call();
    } catch (...) {
        return decltype(call())();
    }
}

// For segments of the pipeline the exception is also reported.
template <class Function> auto Reported(Function&& call) noexcept -> decltype(call()) {
    try {
        return call();
    } catch (std::exception const& error) {
        QOBReportError(error.what());
    } catch (...) {
        QOBReportError("unknown QOB error");
    }
    return decltype(call())();
}

inline constexpr auto kDelete =
    +[](CQOBVirtualClientBase* object) { return Guarded([&] { QOBDeleteVirtualClientBase(object); }); };
inline constexpr auto kDeleteQuietly = +[](CQOBVirtualClientBase* object) { Quiet([&] { delete object; }); };

// Gives the stack an object that it counts for itself from now on.
template <class T> T* HandOver(Handle<T> wrapper) {
    if (wrapper)
        Call(Proc<void(QOBContainer*)>(At("QOBContainerInterface", "DecrementWithoutDelete")),
             reinterpret_cast<QOBContainer*>(static_cast<T*>(wrapper)));
    return wrapper.Detach();
}

// Whether the stack can take one of the program's objects, which goes when it cannot.
template <class Client> bool Takes(std::size_t proc, Client* client) {
    std::unique_ptr<Client> owner(client);
    if (LoadInterface(FirstRow(kProcNames[proc].interfaceName))) owner.release();
    return !owner;
}
template <class Client, class... Args> QOBContainer* MakeFor(Client* client, std::size_t proc, Args... args) {
    return Takes(proc, client) ? Make<QOBContainer>(proc, args...) : nullptr;
}
}  // namespace QOB_T_MT
