#pragma once

#include "platform/graphics/RDX/Procs.h"
#include "sorvik/public/include/source/Client.h"

// Objects and records that the operations of colours, paints, paths and graphics take or give, and that have none of
// their own here.
struct HUQProfile;
struct HUQTransform;
struct RDXFunctionShading_t;
struct RDXGradient;
struct RDXPolynomialFunction_t;
struct RDXSampledFunction_t;
struct _t_RDXPCFunction;
struct _t_SVKCMYKCal;
struct _t_SVKGrayCal;
struct _t_SVKLabCal;
struct _t_SVKRGBCal;

struct SVKIntCoordRect {
    std::int32_t left = 0, top = 0, right = 0, bottom = 0;
};
struct _t_SVKFloatPoint {
    float x = 0, y = 0;
};
using _t_SVKRealCoordPoint = _t_SVKFloatPoint;

enum class RDXMeshShadingType_t : std::uint32_t {};

namespace QOB_T_MT {
struct QOBSharedBuffer;
struct QXTextList;
struct RDXDataSource;
struct RDXDisplayList;
struct RDXDisplayListPort;
struct RDXHalftone;
struct RDXImage;
struct RDXImageList;
struct RDXPort;
struct RDXPrintDeviceController;

enum class RDX_BPCState : std::uint32_t {};

using CRDXDataSourceBase = Handle<RDXDataSource>;
using CRDXDataSource = CRDXDataSourceBase;
using CRDXDisplayListBase = Handle<RDXDisplayList>;
using CRDXDisplayList = CRDXDisplayListBase;
using CRDXHalftoneBase = Handle<RDXHalftone>;
using CRDXImageBase = Handle<RDXImage>;
using CRDXImage = CRDXImageBase;
using CRDXImageListBase = Handle<RDXImageList>;
using CRDXImageList = CRDXImageListBase;
using CQXTextListBase = Handle<QXTextList>;
using CRDXEPSClientBase = Handle<QOBContainer>;
using CRDXPrintDeviceController = Handle<RDXPrintDeviceController>;

// Every kind of port passes as a plain one. An object that is no port throws "invalid container".
using CRDXPort = Handle<RDXPort>;
template <class Kind> class PortOfKind : public CRDXPort {
public:
    PortOfKind() = default;
    PortOfKind(Kind* port, bool adopt = false) : CRDXPort(reinterpret_cast<RDXPort*>(port), adopt) {
        if (port) Require(Own("RDXPortInterface", "GetPortType"), *this);
    }
};
using CRDXDisplayListPort = PortOfKind<RDXDisplayListPort>;

using DictionaryContainer = QOBContainer;
// Whoever takes one asks the object itself what it can do.
using CQOBSimpleStream = Handle<QOBContainer>;
using CQOBRewindableStream = Handle<QOBContainer>;
// Made without an object it holds a new, empty one in memory.
class CQOBPositionableStream : public CQOBRewindableStream {
public:
    CQOBPositionableStream()
        : Handle(Make<QOBContainer>(At("QOBStreamFactoryInterface", "NewPositionableMemoryStream")), true) {}
    using Handle::Handle;
};
template <class Interface> using TQOBRetroContainer = Handle<QOBContainer>;

template <class Element>
using TQOBSharedBuffer =
    Handle<QOBSharedBuffer,
           InterfaceCounter<void, At("QOBSharedBuffInterface", "AddRef"), At("QOBSharedBuffInterface", "Release")>>;
}  // namespace QOB_T_MT
