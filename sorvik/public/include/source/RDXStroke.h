/*
 * Puts the making of stripe lists and stroke descriptions behind handles. The two factory structs
 * map each overload to one named entry of an interface and pass the arguments to Make; the handle
 * classes call them in their constructors and keep the result. Data runs one way: a stripe becomes
 * a list, and a list becomes a stroke description together with plain parameters and flags.
 */
#pragma once

#include "sorvik/public/include/source/Interfaces.h"
#include "sorvik/public/include/source/RDXHandles.h"

struct tRDXStripeParameter;
enum class RDXStrokeOptionFlags : std::uint32_t {};

// Strokes, also those that are made of several stripes.
namespace QOB_T_MT {
struct RDXStripeList;
struct RDXStrokeParameter;

struct CRDXNewStripeList {
    static bool Init() { return GetGlobalRDXNewStripeListInterfaceProcs(); }
    static RDXStripeList* NewStripeList(bool flag) {
        return Make<RDXStripeList>(At("RDXNewStripeListInterface", "NewEmptyStripeList"), flag);
    }
    // The stripe goes on as an address, so its type needs no definition here, and the caller's
    // object must live at least through the call.
    static RDXStripeList* NewStripeList(tRDXStripeParameter const& stripe, bool flag) {
        return Make<RDXStripeList>(At("RDXNewStripeListInterface", "NewSingleStripeList"), &stripe, flag);
    }
};
class CRDXStripeList : public Handle<RDXStripeList> {
public:
    using Handle::Handle;
    // Explicit, so that a bare bool does not turn into a stripe list where CRDXStrokeParameter
    // expects one.
    explicit CRDXStripeList(bool flag) : Handle(CRDXNewStripeList::NewStripeList(flag), true) {}
    CRDXStripeList(tRDXStripeParameter const& stripe, bool flag)
        : Handle(CRDXNewStripeList::NewStripeList(stripe, flag), true) {}
};

struct CRDXNewStrokeParameter {
    static bool Init() { return GetGlobalRDXNewStrokeParameterInterfaceProcs(); }
    static RDXStrokeParameter* NewRDXStrokeParameter(_t_RDXStrokeParameters const& stroke, RDXStrokeOptionFlags flags) {
        return Make<RDXStrokeParameter>(At("RDXNewStrokeParameterInterface", "NewStrokeParameters"), stroke, flags);
    }
    static RDXStrokeParameter* NewRDXStrokeParameter(RDXStripeList const* stripes, _t_RDXStrokeParameters const& stroke,
                                                     RDXStrokeOptionFlags flags) {
        return Make<RDXStrokeParameter>(At("RDXNewStrokeParameterInterface", "NewStrokeStripesAndParameters"), stripes,
                                        stroke, flags);
    }
};
class CRDXStrokeParameter : public Handle<RDXStrokeParameter> {
public:
    using Handle::Handle;
    CRDXStrokeParameter(_t_RDXStrokeParameters const& stroke, RDXStrokeOptionFlags flags)
        : Handle(CRDXNewStrokeParameter::NewRDXStrokeParameter(stroke, flags), true) {}
    // The list handle converts to the raw pointer that the factory takes.
    CRDXStrokeParameter(CRDXStripeList const& stripes, _t_RDXStrokeParameters const& stroke, RDXStrokeOptionFlags flags)
        : Handle(CRDXNewStrokeParameter::NewRDXStrokeParameter(stripes, stroke, flags), true) {}
};
}  // namespace QOB_T_MT
