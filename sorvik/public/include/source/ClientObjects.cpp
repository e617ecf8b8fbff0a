/*
 * Gives the graphics stack objects that forward to stream, sink, filter and progress classes of
 * the program. The lambdas at the top turn each virtual call into a plain function, and the
 * factories below pass these functions on together with the client pointer. The order of the
 * functions in such a call is the contract with the stack's entry. The filter factories also store
 * the new object in the client, where GetTarget needs it later.
 */
#include "sorvik/public/include/source/ClientObjects.h"

namespace QOB_T_MT {
namespace {
// The unary plus turns the lambda into a plain function pointer. The count is zeroed first, so a
// Read that throws leaves 0 and not an old value; kMark does the same with the position.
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
constexpr auto kSinkWrite = +[](QOBClientDataSink* sink, void const* buffer, std::size_t size) {
    return Guarded([&] { sink->Write(buffer, size); });
};
// Returns nothing, so unlike the functions above it has no result through which a failed Close
// could reach the stack.
constexpr auto kClose = +[](QOBClientFilter* filter) { Quiet([&] { filter->Close(); }); };
constexpr auto kPostScriptFilter =
    +[](QOBClientFilter* filter) { return Quiet([&] { return filter->GetPostScriptFilter(); }); };
// The stack passes the components as a long, but the client's method takes a short, so only values
// that fit a short arrive unchanged.
constexpr auto kImageParameters = +[](QOBClientFilterJPEG* filter, long width, long height, long components) {
    Quiet([&] { filter->SetImageParameters(width, height, static_cast<short>(components)); });
};
constexpr auto kCompressionParameters =
    +[](QOBClientFilterJPEG* filter, float quality) { Quiet([&] { filter->SetCompressionParameters(quality); }); };
// The declared int turns the client's bool into 1 to go on or 0 to stop.
constexpr auto kUpdate = +[](QOBClientProgress* progress, float part, char const* text, long step) -> int {
    return Quiet([&] { return progress->Update(part, text, step); });
};
}  // namespace

void QOBDeleteVirtualClientBase(CQOBVirtualClientBase* object) { delete object; }

// CreateIndependentlyRewindableStream of this class forwards here, so without an override both
// ways of making a second stream throw.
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
    // The base streams' functions are reused, and each richer kind of stream adds its own before
    // kDelete, which stays last in all three factories.
    return MakeFor(client, At("QOBStreamFactoryInterface", "NewClientPositionableStream"), client, kRead, kWrite,
                   kCreateRewindable, kRewind, kCreatePositionable, kMark, kSeek, kDelete);
}
QOBContainer* CQOBDataSink::_NewClientDataSink(QOBClientDataSink* client) {
    // Make, unlike MakeFor, is not told to look after the client, which is why the caller keeps it
    // when no object comes back.
    return Make<QOBContainer>(At("QOBFilterInterface", "NewClientDataSink"), client, kSinkWrite, kDelete);
}
QOBContainer* CQOBFilter::_NewClientFilter(QOBClientFilter* client, QOBContainer* sink) {
    auto* const filter = MakeFor(client, At("QOBFilterInterface", "NewClientFilter"), sink, client, kSinkWrite, kClose,
                                 kPostScriptFilter, kDelete);
    // After a null result the client has already been deleted, so it must not be touched outside
    // this test.
    if (filter) client->SetFilter(filter);
    return filter;
}
QOBContainer* CQOBFilterJPEG::_NewFilterJPEG(QOBClientFilterJPEG* client, QOBContainer* sink) {
    // The two JPEG functions follow kDelete here; the first part of the list has to stay the same
    // as in _NewClientFilter.
    auto* const filter = MakeFor(client, At("QOBFilterInterface", "NewFilterJPEG"), sink, client, kSinkWrite, kClose,
                                 kPostScriptFilter, kDelete, kImageParameters, kCompressionParameters);
    if (filter) client->SetFilter(filter);
    return filter;
}
QOBContainer* CQOBProgress::_NewClientProgress(QOBClientProgress* client) {
    return AskOr<QOBContainer*>(nullptr, At("QOBProgressInterface", "NewClientProgress"), client, kUpdate, kDelete);
}

QOBContainer* QOBClientFilter::GetTarget() const {
    // PeekTarget only lends the target. The temporary CQOBDataSink takes a reference of its own,
    // and Detach passes that on to the caller instead of releasing it. mFilter is null until
    // SetFilter has run.
    auto* const target = AskOr<QOBContainer*>(nullptr, At("QOBFilterInterface", "PeekTarget"), mFilter);
    return CQOBDataSink(target).Detach();
}

CQOBProgress::CQOBProgress(QOBContainer* progress, bool adopt) : Handle(progress, adopt) {
    if (!*this) CQOBError::ThrowError("couldn't construct CQOBProgress", "", 0);
}
}  // namespace QOB_T_MT
