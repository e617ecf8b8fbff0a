/*
 * Holds the paint operations that involve graphic groups, together with the three ways to read a
 * pattern back. Those three differ in the kind of content they ask for: a port has its own proc,
 * while display lists and groups share one with a slot for each. The results reach the caller's
 * handles through Place objects, which lend the library an address to write to.
 */
#include "sorvik/public/include/source/RDXPaint.h"

#include "sorvik/public/include/source/RDXGraphic.h"

namespace QOB_T_MT {
namespace {
// The two procs are not interchangeable: the first has a single slot for the content, the second
// has two, for a display list and for a group.
constexpr std::size_t kOfPort = At("RDXPaintInterface", "GetPatternParameters");
constexpr std::size_t kOfOthers = At("RDXPaintInterface", "GetPatternParameters2");
}  // namespace

void CRDXPaint::GetPatternParameters(CRDXDisplayListPort* content, SVKCoordMatrix* matrix, SVKRealCoordRect* bounds,
                                     _t_SVKFloatPoint* step, unsigned* a, CRDXPaint* paint, unsigned* b,
                                     CRDXColorSpace* colorSpace, float const** values, CRDXFunction* function) const {
    // The Place objects have to be named locals. No line after the call copies a result, so they
    // must live through it and pass on what was written when they go. The port is filled through
    // its base handle, CRDXPort.
    Place<CRDXPort> port(content);
    Place<CRDXPaint> paintPlace(paint);
    Place<CRDXColorSpace> spacePlace(colorSpace);
    Place<CRDXFunction> functionPlace(function);
    AskQuietly(kOfPort, Raw(*this), port.Address(), matrix, bounds, step, a, paintPlace.Address(), b,
               spacePlace.Address(), values, functionPlace.Address());
}

void CRDXPaint::GetPatternParameters(CRDXDisplayList& content, SVKCoordMatrix* matrix, SVKRealCoordRect* bounds,
                                     _t_SVKFloatPoint* step, unsigned* a, CRDXPaint* paint, unsigned* b,
                                     CRDXColorSpace* colorSpace, float const** values, CRDXFunction* function) const {
    Place<CRDXDisplayList> list(&content);
    Place<CRDXPaint> paintPlace(paint);
    Place<CRDXColorSpace> spacePlace(colorSpace);
    Place<CRDXFunction> functionPlace(function);
    // The group's slot gets a typed null pointer, so that the proc returns only the display list.
    // Leaving the argument out would shift matrix and all that follows by one place.
    AskQuietly(kOfOthers, Raw(*this), list.Address(), static_cast<RDXGraphic**>(nullptr), matrix, bounds, step, a,
               paintPlace.Address(), b, spacePlace.Address(), values, functionPlace.Address());
}

void CRDXPaint::GetPatternParameters(CRDXGraphicGroup& content, SVKCoordMatrix* matrix, SVKRealCoordRect* bounds,
                                     _t_SVKFloatPoint* step, unsigned* a, CRDXPaint* paint, unsigned* b,
                                     CRDXColorSpace* colorSpace, float const** values, CRDXFunction* function) const {
    // Turning a CRDXGraphicGroup pointer into one to its base needs the full class, which
    // RDXGraphic.h brings in; RDXPaint.h only declares its name.
    Place<CRDXGraphicBase> group(&content);
    Place<CRDXPaint> paintPlace(paint);
    Place<CRDXColorSpace> spacePlace(colorSpace);
    Place<CRDXFunction> functionPlace(function);
    // Here the first slot is the null one and the group's address comes second, the reverse of the
    // display list overload.
    AskQuietly(kOfOthers, Raw(*this), static_cast<RDXDisplayList**>(nullptr), group.Address(), matrix, bounds, step, a,
               paintPlace.Address(), b, spacePlace.Address(), values, functionPlace.Address());
}

RDXPaint* CRDXNewPaint::NewPatternGroupServer(CRDXGraphicGroup const& content, SVKCoordMatrix const* matrix,
                                              _t_SVKFloatPoint const* step, unsigned a, CRDXPaint const& paint,
                                              unsigned b) {
    return Make<RDXPaint>(At("RDXNewPaintInterface", "NewPatternGroupServer"), content, matrix, step, a, paint, b);
}

RDXPaint* CRDXNewPaint::NewSoftMaskGroupServer(CRDXGraphicGroup const& content, SVKCoordMatrix const* matrix,
                                               unsigned type, CRDXColorSpace const& colorSpace, float const* background,
                                               CRDXFunction const& transfer) {
    // No bounds are passed here, unlike for a soft mask made from a display list.
    return Make<RDXPaint>(At("RDXNewPaintInterface", "NewSoftMaskGroupServer"), content, matrix, type, colorSpace,
                          background, transfer);
}
}  // namespace QOB_T_MT
