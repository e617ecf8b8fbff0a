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
struct SVKIntCoordRect;
struct _t_RDXPCFunction;
struct _t_SVKCMYKCal;
struct _t_SVKFloatPoint;
struct _t_SVKGrayCal;
struct _t_SVKLabCal;
struct _t_SVKRGBCal;

enum class RDXMeshShadingType_t : std::uint32_t {};

namespace QOB_T_MT {
struct RDXDataSource;
struct RDXDisplayList;
struct RDXDisplayListPort;
struct RDXEPSClient;
struct RDXHalftone;
struct RDXImage;
struct RDXImageList;
struct QXTextList;

enum class RDX_BPCState : std::uint32_t {};

using CRDXDataSource = Handle<RDXDataSource>;
using CRDXDisplayList = Handle<RDXDisplayList>;
using CRDXDisplayListPort = Handle<RDXDisplayListPort>;
using CRDXEPSClient = Handle<RDXEPSClient>;
using CRDXHalftone = Handle<RDXHalftone>;
using CRDXImage = Handle<RDXImage>;
using CRDXImageList = Handle<RDXImageList>;
using CQXTextList = Handle<QXTextList>;

using DictionaryContainer = QOBContainer;
// Whoever takes one asks the object itself what it can do.
using CQOBSimpleStream = Handle<QOBContainer>;
using CQOBRewindableStream = Handle<QOBContainer>;
using CQOBPositionableStream = Handle<QOBContainer>;
template <class Element> using TQOBSharedBuffer = Handle<QOBContainer>;
}  // namespace QOB_T_MT
