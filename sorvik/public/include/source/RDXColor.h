#pragma once

#include "sorvik/public/include/source/Interfaces.h"
#include "sorvik/public/include/source/RDXHandles.h"

namespace QOB_T_MT {
// Options of a making operation: the first is bit 0.
template <class... Options> constexpr std::uint32_t Packed(Options... options) {
    std::uint32_t word = 0;
    std::uint32_t bit = 1;
    ((word |= options ? bit : 0, bit <<= 1), ...);
    return word;
}

struct RDXColorProfile;
struct RDXColorSpaceList;
struct RDXColorConvertInfo;

using CRDXColorProfileBase = Handle<RDXColorProfile>;
class CRDXColorProfile : public CRDXColorProfileBase {
public:
    using CRDXColorProfileBase::CRDXColorProfileBase;
};

struct CRDXNewColorProfile {
    static bool Init() { return GetGlobalRDXNewColorProfileInterfaceProcs(); }

    static RDXColorProfile* NewRGBProfile(_t_SVKRGBCal const* calibration, SVKRenderIntent intent, bool flag,
                                          RDX_BPCState state) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewRGBProfile"), calibration, intent, flag,
                                     state);
    }
    static RDXColorProfile* NewGrayProfile(_t_SVKGrayCal const* calibration, SVKRenderIntent intent, bool flag,
                                           RDX_BPCState state) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewGrayProfile"), calibration, intent, flag,
                                     state);
    }
    static RDXColorProfile* NewCMYKProfile(_t_SVKCMYKCal const* calibration, SVKRenderIntent intent, bool flag,
                                           RDX_BPCState state) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewCMYKProfile"), calibration, intent, flag,
                                     state);
    }
    static RDXColorProfile* NewLabProfile(_t_SVKLabCal const* calibration, SVKRenderIntent intent, bool flag,
                                          RDX_BPCState state) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewLabProfile"), calibration, intent, flag,
                                     state);
    }
    static RDXColorProfile* NewICCProfileFromData(SVKRenderIntent intent, CQOBPositionableStream const& stream,
                                                  bool flag, RDX_BPCState state) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewICCProfileFromData"), intent, stream, flag,
                                     state);
    }
    static RDXColorProfile* NewICCProfile(SVKRenderIntent intent, HUQProfile const* profile, bool flag,
                                          RDX_BPCState state) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewICCProfileV2"), intent, profile, flag,
                                     state);
    }
    static RDXColorProfile* NewProfileSequence(CRDXColorProfile const& first, CRDXColorProfile const& second,
                                               bool flag) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewProfileSequence"), first, second, flag);
    }
    static RDXColorProfile* NewProfileSequenceTransform(CRDXColorProfile const& first, CRDXColorProfile const& second,
                                                        HUQTransform const* transform) {
        return Make<RDXColorProfile>(At("RDXNewColorProfileInterface", "NewProfileSequenceTransform"), first, second,
                                     transform);
    }
};

// Functions of one input: ramps of gradients, tints and transfer curves.
using CRDXFunctionListBase = Handle<RDXFunctionList>;
class CRDXFunctionList : public CRDXFunctionListBase {
public:
    using CRDXFunctionListBase::CRDXFunctionListBase;
    void AddFunction(Handle<RDXFunction> const& function) const { Call(Function::AddFunction, *this, function); }
};

using CRDXFunctionBase = Handle<RDXFunction>;
class CRDXFunction : public CRDXFunctionBase {
public:
    using CRDXFunctionBase::CRDXFunctionBase;
    // What a failure leaves out stays as it was.
    void GetStitchFunctionData(CRDXFunctionList& functions, float const** bounds, _t_RDXBounds const** encode) const;
};

struct CRDXNewFunctionList {
    static bool Init() { return GetGlobalRDXNewFunctionListInterfaceProcs(); }
    static RDXFunctionList* NewFunctionList(RDXFunction* first) { return New(Function::NewFunctionList, first); }
};

struct CRDXNewFunction {
    static bool Init() { return GetGlobalRDXNewFunctionInterfaceProcs(); }

    static RDXFunction* NewInterpFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                          _t_RDXBounds const* range, RDXInterpFunction_t const* ramp) {
        return New(Function::NewInterpFunction, inputs, domain, outputs, range, ramp);
    }
    static RDXFunction* NewStitchFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                          _t_RDXBounds const* range, RDXStitchFunction_t const* stitches) {
        return New(Function::NewStitchFunction, inputs, domain, outputs, range, stitches);
    }
    static RDXFunction* NewSampledFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                           _t_RDXBounds const* range, RDXSampledFunction_t const* samples,
                                           RDXDataSource* source) {
        return Make<RDXFunction>(At("RDXNewFunctionInterface", "NewSampledFunction"), inputs, domain, outputs, range,
                                 samples, source);
    }
    static RDXFunction* NewPCFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                      _t_RDXBounds const* range, _t_RDXPCFunction const* program) {
        return Make<RDXFunction>(At("RDXNewFunctionInterface", "NewPCFunction"), inputs, domain, outputs, range,
                                 program);
    }
    static RDXFunction* NewPolyNomialFunction(unsigned inputs, _t_RDXBounds const* domain, unsigned outputs,
                                              _t_RDXBounds const* range, RDXPolynomialFunction_t const* polynomial) {
        return Make<RDXFunction>(At("RDXNewFunctionInterface", "NewPolynomialFunction"), inputs, domain, outputs, range,
                                 polynomial);
    }
};

using CRDXColorSpaceListBase = Handle<RDXColorSpaceList>;
class CRDXColorSpaceList : public CRDXColorSpaceListBase {
public:
    using CRDXColorSpaceListBase::CRDXColorSpaceListBase;
};
inline RDXColorSpaceList* GetCRDXColorSpaceListContainer(CRDXColorSpaceList const& list) { return list; }
inline void SetCRDXColorSpaceListFromContainer(CRDXColorSpaceList& list, RDXColorSpaceList* object) {
    list = CRDXColorSpaceList(object);
}

using CRDXColorSpaceBase = Handle<RDXColorSpace>;
class CRDXColorSpace : public CRDXColorSpaceBase {
public:
    using CRDXColorSpaceBase::CRDXColorSpaceBase;
    // Make the space that the factory makes from the same arguments.
    CRDXColorSpace(RDXColorSpaceFamily family, bool a, bool b, bool c, bool d, bool e);
    CRDXColorSpace(CRDXColorProfile const& profile, bool a, bool b, bool c, bool d, bool e);
    CRDXColorSpace(CRDXColorSpace const& base, unsigned char const* table, unsigned a, unsigned b, unsigned c);

    CRDXColorSpaceList GetDeviceNCsList() const;
    CRDXColorSpaceList GetNChannelCsList() const;
    bool IsNChannel() const { return GetNChannelCsList(); }
};

struct CRDXNewColorSpace {
    static bool Init() { return GetGlobalRDXNewColorSpaceInterfaceProcs(); }

    static RDXColorSpace* NewBaseColorSpace(RDXColorSpaceFamily family, bool a, bool b, bool c, bool d, bool e) {
        return New(ColorSpace::NewBaseColorSpace, family, Packed(a, b, c, d, e));
    }
    static RDXColorSpace* NewUcrBgColorSpace(RDXColorSpaceFamily family, CRDXFunction const& underColorRemoval,
                                             CRDXFunction const& blackGeneration, bool a, bool b) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewUcrBgColorSpace"), family, underColorRemoval,
                                   blackGeneration, Packed(false, false, a, b));
    }
    static RDXColorSpace* NewCalColorSpace(CRDXColorProfile const& profile, bool a, bool b, bool c, bool d, bool e) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewCalColorSpace"), profile, Packed(a, b, c, d, e));
    }
    static RDXColorSpace* NewSeparationColorSpace(char const* name, CRDXColorSpace const& alternate,
                                                  float const* values, bool a, bool b, float solidity) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewSeparationColorSpace"), name, alternate, values,
                                   a, b, solidity);
    }
    static RDXColorSpace* NewSeparationColorSpace(char const* name, CRDXColorSpace const& alternate,
                                                  CRDXFunction const& tint, bool a, bool b, float solidity) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewSeparation2ColorSpace"), name, alternate, tint,
                                   a, b, solidity);
    }
    static RDXColorSpace* NewSeparationColorSpace(CRDXColorSpace const& space, unsigned channel, bool flag) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewSeparation3ColorSpace"), space, channel, flag);
    }
    static RDXColorSpace* NewDeviceNColorSpace(char const** names, CRDXColorSpace const& alternate,
                                               CRDXFunction const& tint, CRDXColorSpaceList const& list, bool flag) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewDeviceNColorSpace"), names, alternate, tint,
                                   list, flag);
    }
    static RDXColorSpace* NewDeviceNColorSpace(char const** names, CRDXColorSpace const& alternate,
                                               CRDXFunction const& tint, bool flag) {
        return NewDeviceNColorSpace(names, alternate, tint, CRDXColorSpaceList(), flag);
    }
    static RDXColorSpace* NewNChannelColorSpace(CRDXColorSpaceList const& list, bool flag) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewNChannelColorSpace"), list, flag);
    }
    static RDXColorSpace* NewIndexedColorSpace(CRDXColorSpace const& base, unsigned char const* table, unsigned a,
                                               unsigned b, unsigned c) {
        return Make<RDXColorSpace>(At("RDXNewColorSpaceInterface", "NewIndexedColorSpace"), base, table, a, b, c);
    }
};

struct CRDXNewColorSpaceList {
    static bool Init() { return GetGlobalRDXNewColorSpaceListInterfaceProcs(); }
    static RDXColorSpaceList* NewColorSpaceList(RDXColorSpace* first) {
        return Make<RDXColorSpaceList>(At("RDXNewColorSpaceListInterface", "NewColorSpaceList"), first);
    }
};

using CRDXColorConvertInfoBase = Handle<RDXColorConvertInfo>;
class CRDXColorConvertInfo : public CRDXColorConvertInfoBase {
public:
    using CRDXColorConvertInfoBase::CRDXColorConvertInfoBase;
};

struct CRDXNewColorConvertInfo {
    static bool Init() { return GetGlobalRDXNewColorConvertInfoInterfaceProcs(); }
    static RDXColorConvertInfo* NewColorConvertInfo(RDXColorSpace* source, RDXColorSpace* destination,
                                                    DictionaryContainer* options, void const* data) {
        return Make<RDXColorConvertInfo>(At("RDXNewColorConvertInfoInterface", "NewColorConvertInfo"), source,
                                         destination, options, data);
    }
};
}  // namespace QOB_T_MT
