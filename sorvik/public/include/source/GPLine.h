/*
 * Holds both sides of a line of segments: handles for what the graphics manager owns, and base
 * classes for segments that the program writes. The program derives from ClientGPLineSegment or
 * ClientGPColorConvSegment and hands the object to a factory of CGPLineSegment; after that the
 * manager calls its virtual methods through the functions of a CallbackRecord. CGPLineUtils makes
 * the ready-made segments and first makes sure that their interface is there. Wrappers passed to a
 * client last only for the call, while results are either handed over or lent, as noted at the
 * methods concerned.
 */
#pragma once

#include "sorvik/public/include/source/QXText.h"
#include "sorvik/public/include/source/RDXPort.h"

// Names no values, but the fixed 32-bit type can hold every number the manager sends, so they pass
// through unchanged.
enum class PipelineOverrides : std::uint32_t {};
enum class SamplingFilterKind : std::uint32_t {};
struct _t_SamplingOptions;

// The line of segments through which every operation of a port goes. Each can change it, also segments of the program.
namespace QOB_T_MT {
struct GPInkMgrUtils;
struct GPLineErrorHandler;
struct GPLineMgr;
struct GPLineSegment;
struct GPLineSegmentList;
// Needed ahead of their definitions, because CGPLineSegment takes pointers to clients while each
// client holds a CGPLineSegment.
class ClientGPColorConvSegment;
class ClientGPLineSegment;

using CGPInkMgrUtils = Handle<GPInkMgrUtils>;

class CGPLineSegment : public Handle<GPLineSegment> {
public:
    // Segments of the program. The client goes with its segment, and at once when there is none.
    static CGPLineSegment NewExternalClientGPLineSegment(ClientGPLineSegment* client);
    static CGPLineSegment NewExternalClientGPColorConvSegment(ClientGPColorConvSegment* client);

    // The way to get an empty segment, since the other constructor throws for null.
    CGPLineSegment() = default;
    // With adopt the handle takes over a reference that the caller already has. The segment must
    // answer both GetPortType and Clone, or construction fails.
    explicit CGPLineSegment(GPLineSegment* segment, bool adopt = false);
};

class CGPColorConvSegment : public CGPLineSegment {
public:
    CGPColorConvSegment() = default;
    explicit CGPColorConvSegment(GPLineSegment* segment, bool adopt = false) : CGPLineSegment(segment, adopt) {
        // Runs after the base constructor has ruled out null and checked that this is a segment at
        // all. A default-constructed object skips the test, and FinishConstruct can be called on
        // it once it holds a segment.
        FinishConstruct();
    }
    // Throws "invalid container" for a segment that converts no colours.
    void FinishConstruct() const { Require(Own("GPColorConvSegmentInterface", "ConvertPaint"), *this); }
};

// Controls the line of one port. Made without an object it holds a new one.
class CGPLineMgr : public Handle<GPLineMgr> {
public:
    // Does not throw when the interface is missing; the handle is empty then.
    CGPLineMgr() : Handle(AskOr<GPLineMgr*>(nullptr, At("GPLineMgrInterface", "NewMgr")), true) {}
    using Handle::Handle;
};

// A segment of the program. Of the drawing operations it hears those that OverridesMethod names.
class ClientGPLineSegment : public CQOBVirtualClientBase {
public:
    // The graphics manager's own segment answers what this one is not asked.
    explicit ClientGPLineSegment(CGPLineSegment own = {}) : segment(std::move(own)) {}

    // The manager receives a reference to the result, so the clone needs no other owner.
    virtual CGPLineSegment Clone() = 0;
    // The wrapper ends with the call, so an implementation that wants to draw to the next segment
    // later has to store a copy. It is empty when the manager passes null.
    virtual void SetNextSegment(CGPLineSegment const& next) = 0;
    virtual bool OverridesMethod(PipelineOverrides method) = 0;
    // The result is only lent to the manager. The client has to hold the same segment itself, for
    // instance as the copy kept in SetNextSegment, because the returned wrapper is destroyed
    // before the manager uses the pointer.
    virtual CGPLineSegment GetNextSegmentForMethod(PipelineOverrides method) = 0;
    // As in SetNextSegment, copy whichever of these handles are needed after the call.
    virtual void Initialize(CGPLineSegment const& self, Handle<GPLineSegmentList> const& segments,
                            Handle<GPLineMgr> const& manager, CRDXPort const& port) = 0;

    // The empty bodies from here on only save a client from writing out what it does not use. They
    // forward nothing themselves, so an override that should let the operation go on has to repeat
    // it on the next segment.
    virtual void NewPath() {}
    virtual void MoveTo(float x, float y) {}
    virtual void RMoveTo(float x, float y) {}
    virtual void LineTo(float x, float y) {}
    virtual void CurveTo(float x1, float y1, float x2, float y2, float x3, float y3) {}
    virtual void CurveToV(float x2, float y2, float x3, float y3) {}
    virtual void ClosePath() {}
    // Pointers to rectangles and matrices reach the client just as the manager gave them, and a
    // null stays null.
    virtual void Rect(SVKRealCoordRect const* rect) {}
    virtual void Clip() {}
    virtual void EOClip() {}
    virtual void ClipPath(CRDXPath const& path) {}
    virtual void StartTransparencyGroup(SVKRealCoordRect const* bounds, CRDXColorSpace const& space, bool isolated,
                                        bool knockout) {}
    virtual void EndTransparencyGroup() {}
    virtual void SetAlpha(float alpha) {}
    virtual void SetAlphaServer(CRDXPaint const& paint, SVKCoordMatrix const* matrix) {}
    virtual void RemoveAlphaServer() {}
    virtual void SetOverPrint(bool overPrint) {}
    virtual void SetBlendingMode(RDXBlendingMode mode) {}
    virtual void SetFlat(float flatness) {}
    virtual void SetSmoothness(float smoothness) {}
    virtual void GSave() {}
    virtual void GRestore() {}
    virtual void Translate(float x, float y) {}
    virtual void Scale(float x, float y) {}
    virtual void Concat(SVKCoordMatrix const* matrix) {}
    virtual void Rotate(float angle) {}
    virtual void SetLineWidth(float width) {}
    virtual void SetLineDash(float const* dashes, unsigned count, float phase) {}
    virtual void SetLineCap(unsigned cap) {}
    virtual void SetLineJoin(unsigned join) {}
    virtual void SetMiterLimit(float limit) {}
    virtual void SetStrokeAdjust(bool adjust) {}
    virtual void SetColorServer(CRDXPaint const& paint, SVKCoordMatrix const* matrix) {}
    virtual void Fill() {}
    virtual void FillPath(CRDXPath const& path) {}
    virtual void EOFill() {}
    virtual void Stroke() {}
    virtual void StrokePath(CRDXPath const& path) {}
    virtual void Image(CRDXImage const& image, SVKCoordMatrix const* matrix) {}
    virtual void Show(CQXTextListBase const& texts, SVKCoordMatrix const* matrix) {}
    virtual void ShowNoList(CQXText const& text, SVKCoordMatrix const* matrix) {}
    virtual void TextListClip(CQXTextListBase const& texts, SVKCoordMatrix const* matrix) {}
    virtual void TextNoListClip(CQXText const& text, SVKCoordMatrix const* matrix) {}
    virtual void ShadingFill(CRDXPaint const& paint) {}
    virtual void BeginGroup(CZUVDictionary const& properties) {}
    virtual void EndGroup() {}
    virtual void SetColorConvertOptions(CZUVDictionary const& options) {}
    // Lent like the result of GetNextSegmentForMethod, so an override should return a dictionary
    // that the client also keeps, not one made for the call.
    virtual CZUVDictionary GetColorConvertOptions() { return {}; }
    virtual void SetOverPrintMode(unsigned mode) {}
    virtual void SetRenderIntent(SVKRenderIntent intent) {}

    // Fixed at construction, since the factories pass it to the manager along with the client. The
    // callbacks for overprint, colour server and alpha server ask it directly, without a virtual
    // method of the client.
    CGPLineSegment const segment;
};

class ClientGPColorConvSegment : public ClientGPLineSegment {
public:
    // The numbers are the graphics manager's.
    ClientGPColorConvSegment(CGPLineSegment own, std::uint64_t a, std::uint64_t b, std::uint32_t c, std::uint32_t d)
        : ClientGPLineSegment(std::move(own)), a(a), b(b), c(c), d(d) {}

    // The resulting paint is handed over with a reference, so unlike the colour options it may be
    // made just for this call.
    virtual CRDXPaint ConvertPaint(CRDXPaint const& paint) = 0;
    virtual CRDXColorSpace WillConvert(CRDXColorSpace const& space) = 0;  // what it becomes; empty: stays
    // The manager receives the bool as 1 or 0.
    virtual bool WillConvertColorSpace(CRDXColorSpace const& space) = 0;
    virtual bool UsesRDXColorConversion() = 0;
    // Both arrays are the manager's raw pointers; the client reads the one and writes its results
    // into the other.
    virtual void ConvertColors(CRDXColorSpace const& space, float const* from, float* to, unsigned count) = 0;
    virtual void ConvertOneColor(CRDXColorSpace const& space, float const* from, float* to) = 0;
    virtual bool GetCurrentOverPrint() = 0;
    virtual unsigned GetCurrentOverPrintMode() = 0;
    virtual bool CloneToNewCSPossible(CRDXColorSpace const& space) = 0;
    virtual bool WillHandleAlphaChannels() = 0;

    std::uint64_t const a, b;
    std::uint32_t const c, d;
};

// How the graphics manager calls a client: the size of the record, then a function for each operation.
template <std::size_t count> struct CallbackRecord {
    // With 8-byte pointers a record of 59 functions gives 8 + 59 * 8 = 480 and one of 11 gives 96.
    // The size comes first, so it can be read without knowing the count.
    std::uint64_t size = sizeof(CallbackRecord);
    // Starts out all null, so a slot that is not entered would be a null function and not a stray
    // address.
    void* procs[count] = {};
};

// Throws an SVKException while the process has joined no registry.
struct CNewGPLineSegment {
    // These give raw pointers with a reference for the caller. Unlike the factories of
    // CGPLineSegment they do not delete the client when they throw or return null.
    static GPLineSegment* NewExternalGPLineSegment(ClientGPLineSegment* client);
    static GPLineSegment* NewExternalGPColorConvSegment(ClientGPColorConvSegment* client);
    static GPLineSegment* NewBasicGPLineSegment();
    static GPLineSegment* NewBasicGPColorConvSegment();
    static CallbackRecord<59> GetGPLineSegmentCallbacks();
    static CallbackRecord<11> GetGPColorConvSegmentCallbacks();
};

// Ready-made segments. Empty when the graphics manager makes none.
inline void** GetGPLineUtils() {
    // Throws when the interface is missing, which is why the functions below call it first and
    // ignore the result.
    return Needed(GetGlobalGPLineUtilsInterfaceProcs(), "Couldn't initialize CGPLineUtils interface");
}
template <class Signature> struct SegmentMaker {
    // The name becomes a place in the interface during compilation, so no text is searched when a
    // segment is made.
    consteval SegmentMaker(char const* method) : make(At("GPLineUtilsInterface", method)) {}
    template <class... Args> CGPLineSegment operator()(Args const&... args) const {
        GetGPLineUtils();
        auto* const segment = make(args...);
        // The segment comes with a reference, which is adopted. Null is tested here because the
        // constructor would throw for it.
        return segment ? CGPLineSegment(segment, true) : CGPLineSegment();
    }
    Maker<Signature> make;
};

struct CGPLineUtils {
    // A missing interface shows as the exception from GetGPLineUtils, not as false.
    static bool Init() { return GetGPLineUtils(); }
    static CGPLineMgr GetPipelineMgr(CRDXPort const& port) {
        GetGPLineUtils();
        auto* const manager = AskOr<GPLineMgr*>(nullptr, At("GPLineUtilsInterface", "GetPipelineMgr"), port);
        // The manager belongs to the port and is only lent, so the handle takes its own reference
        // instead of adopting one. Without a manager the result is not empty: the default
        // constructor asks for a new one.
        return manager ? CGPLineMgr(manager) : CGPLineMgr();
    }
    static CRDXImage ResampleImage(CRDXImage const& image, SamplingFilterKind filter, unsigned a, unsigned b, bool c,
                                   unsigned d) {
        GetGPLineUtils();
        // The new image brings its reference along, which the wrapper adopts.
        return {Make<RDXImage>(At("GPLineUtilsInterface", "ResampleImage"), image, filter, a, b, c, d), true};
    }

    using Any = GPLineSegment*(...);
    using AfterSegment = GPLineSegment*(CGPLineSegment);
    // Any stands for a function with open arguments, so the compiler checks neither their number
    // nor their types; they must match what the entry expects.
    static constexpr SegmentMaker<Any> CreateProfileSwapPipe{"CreateProfileSwapPipe"};
    static constexpr SegmentMaker<Any> CreateGrayToKSegment{"CreateGrayToKSegment"};
    static constexpr SegmentMaker<Any> CreateProcessConvSegment{"CreateProcessConvSegment"};
    static constexpr SegmentMaker<Any> CreateTagUntagSegment{"CreateTagUntagSegment"};
    static constexpr SegmentMaker<Any> CreateDPOESegment{"CreateDPOESegment"};
    static constexpr SegmentMaker<Any> CreateSimOPSegment{"CreateSimOPSegment"};
    static constexpr SegmentMaker<Any> CreateAlphaStripSegment{"CreateAlphaStripSegment"};
    static constexpr SegmentMaker<Any> CreateStripOverprintSegment{"CreateStripOverprintSegment"};
    static constexpr SegmentMaker<AfterSegment> CreateColorConvCacheMUXSegment{"CreateColorConvCacheMUXSegment"};
    static constexpr SegmentMaker<Any> CreateMUXTerminatorSegment{"CreateMUXTerminatorSegment"};
    static constexpr SegmentMaker<AfterSegment> CreateEPSOnlyProcessingSegment{"CreateEPSOnlyProcessingSegment"};
    static constexpr SegmentMaker<Any> CreateSpotNormalizeSegment{"CreateSpotNormalizeSegment"};
    // The parameters are spelled out because a bool passed through open arguments would be
    // promoted to int.
    static constexpr SegmentMaker<GPLineSegment*(bool, bool, bool)> CreateEPSDecoderSegment{"CreateEPSDecoderSegment"};
    static constexpr SegmentMaker<GPLineSegment*(bool, bool)> CreatePatternDecoderSegment{
        "CreatePatternDecoderSegment"};
    static constexpr SegmentMaker<Any> CreatePatternCollectorSegment{"CreatePatternCollectorSegment"};
    template <class... Args>
    static CGPLineSegment CreateInkManageSegment(CGPInkMgrUtils const& inks, Args const&... args) {
        // A function rather than a constant, so that the first argument has to be a
        // CGPInkMgrUtils; with Any alone that would go unchecked.
        return SegmentMaker<Any>("CreateInkManageSegment")(inks, args...);
    }
    static constexpr SegmentMaker<GPLineSegment*(_t_SamplingOptions const*)> CreateImageDownsampleSegment{
        "CreateImageDownsampleSegment"};
    static constexpr SegmentMaker<Any> CreateDecodeNormalizeSegment{"CreateDecodeNormalizeSegment"};
    static constexpr SegmentMaker<Any> CreateMTSegment{"CreateMTSegment"};
    static constexpr SegmentMaker<Any> CreateForceOPMToZeroForCalCMYKSegment{"CreateForceOPMToZeroForCalCMYKSegment"};
    static constexpr SegmentMaker<Any> CreateType3FontUnrollSegment{"CreateType3FontUnrollSegment"};
};

// Hears what goes wrong in a line.
class ClientGPLineErrorHandler : public CQOBVirtualClientBase {
public:
    // The text is a temporary made for the call, so copy it to keep it. Any flag but 0 arrives as
    // true.
    virtual void Error(CQOBStringAtom const& text, bool flag) = 0;
};
class CGPLineErrorHandler : public Handle<GPLineErrorHandler> {
public:
    // Passes the client's Error to the manager as a callback, along with the function that deletes
    // the client.
    explicit CGPLineErrorHandler(ClientGPLineErrorHandler* client);
    virtual ~CGPLineErrorHandler() = default;
    virtual void Error(CQOBStringAtom const& text, bool flag) const {
        // The flag travels as a 32-bit number, 1 or 0, the same form in which Caller takes a bool
        // on the way to a client.
        Ask(At("GPLineErrorHandlerInterface", "Error"), *this, text, std::uint32_t{flag}, nullptr);
    }
};
}  // namespace QOB_T_MT
