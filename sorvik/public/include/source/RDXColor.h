#pragma once

#include "platform/graphics/RDX/Procs.h"
#include "sorvik/public/include/source/Client.h"

namespace QOB_T_MT {
// Options of a making operation: the first is bit 0.
template <class... Options> constexpr std::uint32_t Packed(Options... options) {
    std::uint32_t word = 0;
    std::uint32_t bit = 1;
    ((word |= options ? bit : 0, bit <<= 1), ...);
    return word;
}

using CRDXColorSpaceBase = Handle<RDXColorSpace>;
class CRDXColorSpace : public CRDXColorSpaceBase {
public:
    using CRDXColorSpaceBase::CRDXColorSpaceBase;
};

struct CRDXNewColorSpace {
    static RDXColorSpace* NewBaseColorSpace(RDXColorSpaceFamily family, bool a, bool b, bool c, bool d, bool e) {
        return New(ColorSpace::NewBaseColorSpace, family, Packed(a, b, c, d, e));
    }
};

using CRDXFunctionBase = Handle<RDXFunction>;
class CRDXFunction : public CRDXFunctionBase {
public:
    using CRDXFunctionBase::CRDXFunctionBase;
};

struct CRDXNewFunction {
    static RDXFunction* NewInterpFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                          _t_RDXBounds const* range, RDXInterpFunction_t const* ramp) {
        return New(Function::NewInterpFunction, inputs, domain, outputs, range, ramp);
    }
    static RDXFunction* NewStitchFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                          _t_RDXBounds const* range, RDXStitchFunction_t const* stitches) {
        return New(Function::NewStitchFunction, inputs, domain, outputs, range, stitches);
    }
};

using CRDXFunctionListBase = Handle<RDXFunctionList>;
class CRDXFunctionList : public CRDXFunctionListBase {
public:
    using CRDXFunctionListBase::CRDXFunctionListBase;
    void AddFunction(CRDXFunction const& function) const { Call(Function::AddFunction, *this, function); }
};

struct CRDXNewFunctionList {
    static RDXFunctionList* NewFunctionList(RDXFunction* first) { return New(Function::NewFunctionList, first); }
};
}  // namespace QOB_T_MT
