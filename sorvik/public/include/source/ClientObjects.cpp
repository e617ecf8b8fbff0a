#include "sorvik/public/include/source/ClientObjects.h"

#include <memory>
#include <new>

#include "sorvik/public/include/source/CoreProcs.h"

namespace QOB_T_MT {
namespace {
QOBError* Core(SVKErrorID id) { return gCore.getCoreError ? gCore.getCoreError(static_cast<int>(id)) : nullptr; }

// No exception may cross into the stack: it becomes an error.
template <class Function> QOBError* Guarded(Function&& call) noexcept {
    try {
        call();
        return nullptr;
    } catch (CQOBError const& error) {
        return gCore.addError ? gCore.addError(error.Get()) : nullptr;
    } catch (std::bad_alloc const&) {
        return Core(SVKErrorID::kOutOfMemory);
    } catch (...) {
        return Core(SVKErrorID::kGeneric);
    }
}

// Where the stack takes no error, the answer is nothing.
template <class Function> auto Quiet(Function&& call) noexcept -> decltype(call()) {
    try {
        return call();
    } catch (...) {
        return decltype(call())();
    }
}

constexpr auto kRead = +[](QOBClientSimpleStream* stream, std::size_t* count, void* buffer, std::size_t size) {
    *count = 0;
    return Guarded([&] { *count = stream->Read(buffer, size); });
};
constexpr auto kWrite = +[](QOBClientSimpleStream* stream, void const* buffer, std::size_t size) {
    return Guarded([&] { stream->Write(buffer, size); });
};
constexpr auto kCreateRewindable = +[](QOBClientRewindableStream* stream, QOBClientRewindableStream** made) {
    return Guarded([&] { *made = stream->CreateIndependentlyRewindableStream(); });
};
constexpr auto kRewind = +[](QOBClientRewindableStream* stream) { return Guarded([&] { stream->Rewind(); }); };
constexpr auto kCreatePositionable = +[](QOBClientPositionableStream* stream, QOBClientPositionableStream** made) {
    return Guarded([&] { *made = stream->CreateIndependentlyPositionableStream(); });
};
constexpr auto kMark = +[](QOBClientPositionableStream* stream, long* position) {
    *position = 0;
    return Guarded([&] { *position = stream->Mark(); });
};
constexpr auto kSeek = +[](QOBClientPositionableStream* stream, long offset, int origin) {
    return Guarded([&] { stream->Seek(offset, origin); });
};
constexpr auto kDelete =
    +[](CQOBVirtualClientBase* object) { return Guarded([&] { QOBDeleteVirtualClientBase(object); }); };

constexpr auto kSinkWrite = +[](QOBClientDataSink* sink, void const* buffer, std::size_t size) {
    return Guarded([&] { sink->Write(buffer, size); });
};
constexpr auto kClose = +[](QOBClientFilter* filter) { Quiet([&] { filter->Close(); }); };
constexpr auto kPostScriptFilter =
    +[](QOBClientFilter* filter) { return Quiet([&] { return filter->GetPostScriptFilter(); }); };
constexpr auto kImageParameters = +[](QOBClientFilterJPEG* filter, long width, long height, long components) {
    Quiet([&] { filter->SetImageParameters(width, height, static_cast<short>(components)); });
};
constexpr auto kCompressionParameters =
    +[](QOBClientFilterJPEG* filter, float quality) { Quiet([&] { filter->SetCompressionParameters(quality); }); };
constexpr auto kUpdate = +[](QOBClientProgress* progress, float part, char const* text, long step) -> int {
    return Quiet([&] { return progress->Update(part, text, step); });
};

// The program's object goes when the stack does not take it.
template <class Client, class... Args> QOBContainer* MakeFor(Client* client, std::size_t proc, Args... args) {
    auto* const made = Make<QOBContainer>(proc, args...);
    if (!made) delete client;
    return made;
}
}  // namespace

void QOBDeleteVirtualClientBase(CQOBVirtualClientBase* object) { delete object; }

QOBClientPositionableStream* QOBClientPositionableStream::CreateIndependentlyPositionableStream() {
    CQOBError::ThrowError(SVKErrorID::kGeneric);
}

QOBContainer* CQOBStreamFactory::NewClientSimpleStream(QOBClientSimpleStream* client) {
    return MakeFor(client, At("QOBStreamFactoryInterface", "NewClientSimpleStream"), client, kRead, kWrite, kDelete);
}
QOBContainer* CQOBStreamFactory::NewClientRewindableStream(QOBClientRewindableStream* client) {
    return MakeFor(client, At("QOBStreamFactoryInterface", "NewClientRewindableStream"), client, kRead, kWrite,
                   kCreateRewindable, kRewind, kDelete);
}
QOBContainer* CQOBStreamFactory::NewClientPositionableStream(QOBClientPositionableStream* client) {
    return MakeFor(client, At("QOBStreamFactoryInterface", "NewClientPositionableStream"), client, kRead, kWrite,
                   kCreateRewindable, kRewind, kCreatePositionable, kMark, kSeek, kDelete);
}
QOBContainer* CQOBDataSink::_NewClientDataSink(QOBClientDataSink* client) {
    return Make<QOBContainer>(At("QOBFilterInterface", "NewClientDataSink"), client, kSinkWrite, kDelete);
}
QOBContainer* CQOBFilter::_NewClientFilter(QOBClientFilter* client, QOBContainer* sink) {
    auto* const filter = MakeFor(client, At("QOBFilterInterface", "NewClientFilter"), sink, client, kSinkWrite, kClose,
                                 kPostScriptFilter, kDelete);
    if (filter) client->SetFilter(filter);
    return filter;
}
QOBContainer* CQOBFilterJPEG::_NewFilterJPEG(QOBClientFilterJPEG* client, QOBContainer* sink) {
    auto* const filter = MakeFor(client, At("QOBFilterInterface", "NewFilterJPEG"), sink, client, kSinkWrite, kClose,
                                 kPostScriptFilter, kDelete, kImageParameters, kCompressionParameters);
    if (filter) client->SetFilter(filter);
    return filter;
}
QOBContainer* CQOBProgress::_NewClientProgress(QOBClientProgress* client) {
    constexpr auto kProc = At("QOBProgressInterface", "NewClientProgress");
    auto* const function = Find(Proc<QOBContainer*(QOBClientProgress*, decltype(kUpdate), decltype(kDelete))>(kProc));
    return function ? function(client, kUpdate, kDelete) : nullptr;
}

namespace {
constexpr auto kAddSink = At("QOBFilterInterface", "AddRef");
constexpr auto kReleaseSink = At("QOBFilterInterface", "Release");
constexpr auto kPeekTarget = At("QOBFilterInterface", "PeekTarget");
constexpr auto kAddProgress = At("QOBProgressInterface", "AddRef");
constexpr auto kReleaseProgress = At("QOBProgressInterface", "Release");

void Release(std::size_t proc, QOBContainer* object) {
    if (auto* const function = object ? Find(Proc<void(QOBContainer*)>(proc)) : nullptr) function(object);
}
}  // namespace

QOBContainer* QOBClientFilter::GetTarget() const {
    auto* const peek = Find(Proc<QOBContainer*(QOBContainer*)>(kPeekTarget));
    auto* const target = peek ? peek(mFilter) : nullptr;
    if (target) Ask(kAddSink, target);
    return target;
}

CQOBDataSink::CQOBDataSink(QOBContainer* sink, bool adopt) : mSink(sink) {
    if (sink && !adopt) Ask(kAddSink, sink);
}
CQOBDataSink& CQOBDataSink::operator=(CQOBDataSink other) noexcept {
    std::swap(mSink, other.mSink);
    return *this;
}
CQOBDataSink::~CQOBDataSink() { Release(kReleaseSink, mSink); }

CQOBProgress::CQOBProgress(QOBContainer* progress, bool adopt) : mProgress(progress) {
    if (!progress) CQOBError::ThrowError("couldn't construct CQOBProgress", "", 0);
    if (!adopt) Call(Proc<void(QOBContainer*)>(kAddProgress), progress);
}
CQOBProgress::~CQOBProgress() { Release(kReleaseProgress, mProgress); }
}  // namespace QOB_T_MT
