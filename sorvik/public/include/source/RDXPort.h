/*
 * Wraps the targets of drawing and the objects that steer it: ports, compositors, render options
 * and device paths. There are two separate families of ports, and a GState port passes as a
 * CRDXPort while a Graphix port does not. Ports that convert from one family to the other link
 * them, as NewCapturePort does to collect single operations in a group. The handle classes check
 * an object when they are made, whereas the factories only name a proc and return a bare pointer
 * with a reference to adopt.
 */
#pragma once

#include "sorvik/public/include/source/RDXGraphic.h"
#include "sorvik/public/include/source/RDXImage.h"

// What drawings go to: ports that take one operation after the other (GState) or whole graphics (Graphix), the windows
// that show them, and how they are drawn there.
namespace QOB_T_MT {
struct RDXCompositor;
struct RDXDevicePath;
struct RDXGStatePort;
struct RDXGraphixPort;
struct RDXRenderOptions;
struct RDXViewConverter;

using CRDXCompositorBase = Handle<RDXCompositor>;
using CRDXDevicePathBase = Handle<RDXDevicePath>;
using CRDXGraphixPortBase = Handle<RDXGraphixPort>;
using CRDXRenderOptionsBase = Handle<RDXRenderOptions>;

class CRDXGStatePort : public PortOfKind<RDXGStatePort> {
public:
    CRDXGStatePort() = default;
    CRDXGStatePort(RDXGStatePort* port, bool adopt = false) : PortOfKind(port, adopt) {
        // The base class has already asked for the operations of a port. This adds the one that
        // the conversion below relies on.
        if (port) Require(Own("RDXGStatePortInterface", "IsGStatePort"), *this);
    }
    // Empty for a port of another kind.
    explicit CRDXGStatePort(CRDXPort const& port)
        : CRDXGStatePort(reinterpret_cast<RDXGStatePort*>(static_cast<RDXPort*>(port))) {
        // Having the operation is not enough, its answer counts: a port of another kind answers
        // zero. The handle was filled by the constructor above without adopting, so emptying it
        // gives back only its own reference and leaves the given port as it was.
        if (!Get<std::uint32_t>(Own("RDXGStatePortInterface", "IsGStatePort"), *this)) *this = {};
    }
};

class CRDXGraphixPort : public CRDXGraphixPortBase {
public:
    CRDXGraphixPort() = default;
    CRDXGraphixPort(RDXGraphixPort* port, bool adopt = false) : Handle(port, adopt) {
        // Asks in the interface of Graphix ports and not in that of plain ports, which is why this
        // class does not build on PortOfKind.
        if (port) Require(Own("RDXGraphixPortInterface", "GetPortType"), *this);
    }
};

struct CRDXNewGraphixCapturePort {
    static bool Init() { return GetGlobalRDXNewGraphixCapturePortInterfaceProcs(); }
    // The parameter list is spelled out here, so the compiler checks that a group is passed; the
    // Makers with (...) below have no such check.
    static constexpr Maker<RDXGraphixPort*(CRDXGraphicGroup const&)> NewPort{
        At("RDXNewGraphixCapturePortInterface", "NewPort")};
};
// Collects what is drawn in a group.
class CRDXGraphixCapturePort : public CRDXGraphixPort {
public:
    explicit CRDXGraphixCapturePort(CRDXGraphicGroup& group)
        : CRDXGraphixPort(CRDXNewGraphixCapturePort::NewPort(group), true) {}
};

struct CRDXNewGraphixRasterPort {
    static bool Init() { return GetGlobalRDXNewGraphixRasterPortInterfaceProcs(); }
    static constexpr Maker<RDXGraphixPort*(...)> NewPort{At("RDXNewGraphixRasterPortInterface", "NewPort")};
};
struct CRDXNewGraphixResourcePort {
    static bool Init() { return GetGlobalRDXNewGraphixResourcePortInterfaceProcs(); }
    static constexpr Maker<RDXGraphixPort*(...)> NewPort{At("RDXNewGraphixResourcePortInterface", "NewPort")};
};
struct CRDXNewGraphixToGStatePort {
    static bool Init() { return GetGlobalRDXNewGraphixToGStatePortInterfaceProcs(); }
    static constexpr Maker<RDXGraphixPort*(...)> NewPort{At("RDXNewGraphixToGStatePortInterface", "NewPort")};
};

struct CRDXNewGStatePort {
    static bool Init() { return GetGlobalRDXNewGStatePortInterfaceProcs(); }
    static constexpr Maker<RDXGStatePort*(...)> NewPort{At("RDXNewGStatePortInterface", "NewPort")};
};
struct CRDXNewGStateToGraphixPort {
    static bool Init() { return GetGlobalRDXNewGStateToGraphixPortInterfaceProcs(); }
    static constexpr Maker<RDXGStatePort*(...)> NewPort{At("RDXNewGStateToGraphixPortInterface", "NewPort")};
    static RDXGStatePort* NewCapturePort(CRDXGraphicGroup& group, unsigned options) {
        // Two ports in a row: operations go to the GState port, which passes them as graphics to
        // the capture port, and that one fills the group. The handle on the capture port is a
        // temporary and lets go at the end of this statement, so it does not keep that port alive
        // afterwards.
        return NewPort(CRDXGraphixCapturePort(group), options);
    }
};

struct CRDXNewRasterPort {
    static bool Init() { return GetGlobalRDXNewRasterPortInterfaceProcs(); }
    static RDXPort* NewImagePort(CRDXImage const& image) {
        return Made(At("RDXNewRasterPortInterface", "NewImagePort"), image);
    }
    static RDXPort* NewCompositePort(CRDXImageList const& images, CRDXImage const& image) {
        return Made(At("RDXNewRasterPortInterface", "NewCompositePort"), images, image);
    }

private:
    // These procs give the port as their result and write the error last.
    template <class... Args> static RDXPort* Made(std::size_t proc, Args const&... args) {
        // Must start as null, because it is examined after the call whether or not the proc wrote
        // to it.
        QOBError* error = nullptr;
        auto* const port = AskOr<RDXPort*>(nullptr, proc, args..., &error);
        // The error is looked at before the port is returned, so a caller never gets a port along
        // with an error. A null port without an error is returned as null and does not throw.
        ThrowIfFailed(error);
        return port;
    }
};
struct CRDXNewResourcePort {
    static bool Init() { return GetGlobalRDXNewResourcePortInterfaceProcs(); }
    static constexpr Maker<RDXPort*(bool)> NewPort{At("RDXNewResourcePortInterface", "NewPort")};
};

struct CRDXNewCompositor {
    static bool Init() { return GetGlobalRDXNewCompositorInterfaceProcs(); }
    // The first argument picks the overload and the proc: a rectangle leads to NewBounds, a view
    // to NewNSView. The others are passed on as written, with no parameter list here to check
    // their number or types.
    template <class... Args> static RDXCompositor* NewCompositor(SVKIntCoordRect const& bounds, Args const&... args) {
        return Make<RDXCompositor>(At("RDXNewCompositorInterface", "NewBounds"), bounds, args...);
    }
    // The view comes as a bare pointer, not in a handle, so this function does nothing to keep it
    // alive.
    template <class... Args> static RDXCompositor* NewCompositor(RDXViewConverter* view, Args const&... args) {
        return Make<RDXCompositor>(At("RDXNewCompositorInterface", "NewNSView"), view, args...);
    }
};

struct CRDXNewRenderOptions {
    static bool Init() { return GetGlobalRDXNewRenderOptionsInterfaceProcs(); }
    static constexpr Maker<RDXRenderOptions*(...)> NewRenderOptions{
        At("RDXNewRenderOptionsInterface", "NewRenderOptions")};
};

// Paths in the pixels of a device.
struct CRDXNewDevicePath {
    static bool Init() { return GetGlobalRDXNewDevicePathInterfaceProcs(); }
    // Unlike the arrays in CRDXNewPath, these points come with a matrix, and the options are plain
    // numbers that are not packed from single flags.
    static constexpr Maker<RDXDevicePath*(std::size_t, float const*, ZUVPointType const*, unsigned,
                                          SVKCoordMatrix const*, _t_RDXStrokeParameters const*, unsigned, unsigned)>
        NewArrayPath{At("RDXNewDevicePathInterface", "NewPathPoints")};
    static RDXDevicePath* NewBezierPath(CZUVBezierPath const& path, unsigned a, SVKCoordMatrix const* matrix,
                                        _t_RDXStrokeParameters const* stroke, unsigned b, unsigned c) {
        // The pointers lead into the path itself, so it must not change until the call is over.
        return NewArrayPath(path.Count(), path.Points(), path.Types(), a, matrix, stroke, b, c);
    }
    // Starts from a finished CRDXPath, so neither points nor types are passed and there is one
    // number less than in NewArrayPath.
    static constexpr Maker<RDXDevicePath*(CRDXPath const&, SVKCoordMatrix const*, _t_RDXStrokeParameters const*,
                                          unsigned, unsigned)>
        NewPath{At("RDXNewDevicePathInterface", "NewPathPath")};
};
}  // namespace QOB_T_MT
