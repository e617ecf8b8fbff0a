/*
 * Connects segment classes written in C++ with the graphics manager, which knows only plain
 * functions and raw pointers. Caller builds such a function from a member function pointer: it
 * wraps the raw arguments, calls the client and unwraps the result. Enter puts these functions one
 * after another into a CallbackRecord, where the position alone tells the manager which operation
 * it calls. The factories pass the records on with the client, and Wrapped settles who deletes the
 * client if no segment comes of it.
 */
#include "sorvik/public/include/source/GPLine.h"

namespace QOB_T_MT {
namespace {
// What the graphics manager passes for a value of the client's operations: a number for a bool, an object for a
// wrapper.
template <class T>
using Plain = std::conditional_t<std::is_same_v<T, bool>, std::uint32_t, decltype(Raw(std::declval<T const&>()))>;

// For a bool any number but 0 counts as true, so 2 arrives as true. A null object becomes an empty
// wrapper, because a constructor such as that of CGPLineSegment throws for null.
template <class T> T Received(Plain<T> value) {
    if constexpr (std::is_scalar_v<T>)
        return static_cast<T>(value);
    else
        return value ? T(value) : T();
}

// The function that calls an operation of the client. What that throws is reported. An object that it gives is the
// manager's from then on, or only lent.
enum class Gives { kObject, kLoan };
template <auto operation, Gives gives = Gives::kObject> struct Caller;
// Takes a member function pointer apart into class, result and arguments. The general template has
// no body, so anything else, a const method included, does not compile.
template <class Client, class Result, class... Args, Result (Client::*operation)(Args...), Gives gives>
struct Caller<operation, gives> {
    // For SetOverPrint(bool) this becomes a function of a client pointer and a std::uint32_t.
    // Wrappers made for reference arguments are temporaries that end with the call, so a client
    // that wants to keep one has to copy it. No exception may leave through the manager's frames,
    // hence noexcept around Reported.
    static auto Call(Client* client, Plain<std::remove_cvref_t<Args>>... args) noexcept {
        return Reported([&] {
            auto const call = [&] { return (client->*operation)(Received<std::remove_cvref_t<Args>>(args)...); };
            // There are three ways back: nothing, a plain value, or an object. A bool goes back as
            // 1 or 0. A lent object goes back as a bare pointer while its wrapper is destroyed, so
            // something else must hold it; otherwise HandOver passes a reference on.
            if constexpr (std::is_void_v<Result>)
                call();
            else if constexpr (std::is_scalar_v<Result> || gives == Gives::kLoan)
                return Plain<Result>(call());
            else
                return HandOver(Handle(call()));
        });
    }
};

// The comma fold runs from left to right, so the order of the template arguments is the order of
// the slots. The place is a reference and moves on, so the next Enter continues behind the last
// slot filled.
template <auto... operations> void Enter(void**& place) {
    ((*place++ = reinterpret_cast<void*>(&Caller<operations>::Call)), ...);
}
template <class Function> void Enter(void**& place, Function function) { *place++ = reinterpret_cast<void*>(function); }

// The client's own segment answers these.
consteval OwnMethod Segment(char const* method) { return Own("GPLineSegmentInterface", method); }
// Zeroed first so that a failure leaves 0. The comparison then brings every other number down to
// 1.
constexpr auto kGetOverPrint = +[](ClientGPLineSegment* client, std::uint32_t* overPrint) {
    *overPrint = 0;
    Reported([&] { *overPrint = Get<std::uint32_t>(Segment("GetOverPrint"), client->segment) != 0; });
};
constexpr auto kGetColorServer = +[](ClientGPLineSegment* client) {
    return Reported([&] { return Get<RDXPaint*>(Segment("GetColorServer"), client->segment); });
};
constexpr auto kGetAlphaServer = +[](ClientGPLineSegment* client) {
    return Reported([&] { return Get<RDXPaint*>(Segment("GetAlphaServer"), client->segment); });
};

// Called before each AskOr in the factories, so that a missing interface throws instead of looking
// like a null segment.
void NeedNewSegments() { Needed(GetGlobalNewGPLineSegmentInterfaceProcs(), "couldn't construct NewGPLineSegment"); }
consteval std::size_t New(char const* method) { return At("NewGPLineSegmentInterface", method); }

// Until there is a segment the client is nobody's.
template <class Client> CGPLineSegment Wrapped(Client* client, GPLineSegment* (*make)(Client*)) {
    // If make throws, this deletes the client on the way out.
    std::unique_ptr<Client> owner(client);
    GPLineSegment* const segment = make(client);
    // Has to happen before the segment is wrapped: from here on the segment deletes the client
    // through its callback, and the constructor below can still throw, which would otherwise
    // delete it twice. For null the owner keeps the client, the constructor throws, and the client
    // goes with the owner.
    if (segment) owner.release();
    return CGPLineSegment(segment, true);
}
}  // namespace

CGPLineSegment::CGPLineSegment(GPLineSegment* segment, bool adopt) : Handle(segment, adopt) {
    // Null is ruled out first, because the two checks after it ask the segment itself. Handle is
    // complete by now, so its destructor still runs when one of them throws.
    if (!segment) throw SVKException("null GPLineSegment passed to CGPLineSegment constructor");
    Require(Own("RDXPortInterface", "GetPortType"), segment);
    Require(Segment("Clone"), segment);
}
CGPLineSegment CGPLineSegment::NewExternalClientGPLineSegment(ClientGPLineSegment* client) {
    return Wrapped(client, &CNewGPLineSegment::NewExternalGPLineSegment);
}
CGPLineSegment CGPLineSegment::NewExternalClientGPColorConvSegment(ClientGPColorConvSegment* client) {
    return Wrapped(client, &CNewGPLineSegment::NewExternalGPColorConvSegment);
}

GPLineSegment* CNewGPLineSegment::NewExternalGPLineSegment(ClientGPLineSegment* client) {
    NeedNewSegments();
    // The client must not be null, as its own segment is read here and goes along as a separate
    // argument.
    return AskOr<GPLineSegment*>(nullptr, New("NewExternalGPLineSegment"), client, client->segment,
                                 GetGPLineSegmentCallbacks());
}
GPLineSegment* CNewGPLineSegment::NewExternalGPColorConvSegment(ClientGPColorConvSegment* client) {
    NeedNewSegments();
    // A converting segment is also an ordinary one, so it passes both records, 59 functions and
    // then 11.
    return AskOr<GPLineSegment*>(nullptr, New("NewExternalGPColorConvSegment"), client, client->a, client->b, client->c,
                                 client->d, GetGPLineSegmentCallbacks(), GetGPColorConvSegmentCallbacks());
}
GPLineSegment* CNewGPLineSegment::NewBasicGPLineSegment() {
    NeedNewSegments();
    return AskOr<GPLineSegment*>(nullptr, New("NewBasicGPLineSegment"));
}
GPLineSegment* CNewGPLineSegment::NewBasicGPColorConvSegment() {
    NeedNewSegments();
    return AskOr<GPLineSegment*>(nullptr, New("NewBasicGPColorConvSegment"));
}

// The slots add up to 9 before NewPath, 47 from there to SetColorConvertOptions, 1 for
// GetColorConvertOptions and 2 at the end, which makes 59. Enter checks no bounds, so a change to
// the list needs the same change to the count.
CallbackRecord<59> CNewGPLineSegment::GetGPLineSegmentCallbacks() {
    using Client = ClientGPLineSegment;
    CallbackRecord<59> record;
    void** place = record.procs;
    Enter(place, kDeleteQuietly);
    Enter<&Client::Clone, &Client::SetNextSegment, &Client::OverridesMethod>(place);
    // Lent and not handed over: the client goes on holding its next segment. The colour options
    // below are treated alike.
    Enter(place, &Caller<&Client::GetNextSegmentForMethod, Gives::kLoan>::Call);
    Enter<&Client::Initialize>(place);
    Enter(place, kGetOverPrint);
    Enter(place, kGetColorServer);
    Enter(place, kGetAlphaServer);
    // This order is not that of the class: EOFill stands before FillPath here, and TextListClip
    // before ShowNoList. Sorting it to match would make the manager call the wrong operations.
    Enter<&Client::NewPath, &Client::MoveTo, &Client::RMoveTo, &Client::LineTo, &Client::CurveTo, &Client::CurveToV,
          &Client::ClosePath, &Client::Rect, &Client::Clip, &Client::EOClip, &Client::ClipPath,
          &Client::StartTransparencyGroup, &Client::EndTransparencyGroup, &Client::SetAlpha, &Client::SetAlphaServer,
          &Client::RemoveAlphaServer, &Client::SetOverPrint, &Client::SetBlendingMode, &Client::SetFlat,
          &Client::SetSmoothness, &Client::GSave, &Client::GRestore, &Client::Translate, &Client::Scale,
          &Client::Concat, &Client::Rotate, &Client::SetLineWidth, &Client::SetLineDash, &Client::SetLineCap,
          &Client::SetLineJoin, &Client::SetMiterLimit, &Client::SetStrokeAdjust, &Client::SetColorServer,
          &Client::Fill, &Client::EOFill, &Client::FillPath, &Client::Stroke, &Client::StrokePath, &Client::Image,
          &Client::Show, &Client::TextListClip, &Client::ShadingFill, &Client::BeginGroup, &Client::EndGroup,
          &Client::ShowNoList, &Client::TextNoListClip, &Client::SetColorConvertOptions>(place);
    Enter(place, &Caller<&Client::GetColorConvertOptions, Gives::kLoan>::Call);
    Enter<&Client::SetOverPrintMode, &Client::SetRenderIntent>(place);
    return record;
}

CallbackRecord<11> CNewGPLineSegment::GetGPColorConvSegmentCallbacks() {
    using Client = ClientGPColorConvSegment;
    CallbackRecord<11> record;
    void** place = record.procs;
    // One slot for deletion and ten operations fill the 11.
    Enter(place, kDeleteQuietly);
    Enter<&Client::ConvertPaint, &Client::WillConvert, &Client::WillConvertColorSpace, &Client::UsesRDXColorConversion,
          &Client::ConvertColors, &Client::ConvertOneColor, &Client::GetCurrentOverPrint,
          &Client::GetCurrentOverPrintMode, &Client::CloneToNewCSPossible, &Client::WillHandleAlphaChannels>(place);
    return record;
}

// When no handler can be made the handle is simply empty, and nothing here deletes the client,
// which then stays with the caller.
CGPLineErrorHandler::CGPLineErrorHandler(ClientGPLineErrorHandler* client)
    : Handle(AskOr<GPLineErrorHandler*>(nullptr, At("GPLineErrorHandlerInterface", "NewGPLineErrorHandler"), client,
                                        kDeleteQuietly, &Caller<&ClientGPLineErrorHandler::Error>::Call),
             true) {}
}  // namespace QOB_T_MT
