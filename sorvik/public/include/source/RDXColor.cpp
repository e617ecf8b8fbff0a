#include "sorvik/public/include/source/RDXColor.h"

namespace QOB_T_MT {
namespace {
constexpr std::size_t kGetStitchFunctionData = At("RDXFunctionInterface", "GetStitchFunctionData");
constexpr std::size_t kGetCsList = At("RDXColorSpaceInterface", "GetCsList");
}  // namespace

void CRDXFunction::GetStitchFunctionData(CRDXFunctionList& functions, float const** bounds,
                                         _t_RDXBounds const** encode) const {
    using Get = QOBError*(RDXFunction*, RDXFunctionList**, float const**, _t_RDXBounds const**);
    RDXFunctionList* list = nullptr;
    // The error counts for nothing, and goes.
    if (auto* const function = Find(Proc<Get>(kGetStitchFunctionData)))
        CQOBError const ignored(function(*this, &list, bounds, encode));
    functions = CRDXFunctionList(list);
}

CRDXColorSpace::CRDXColorSpace(RDXColorSpaceFamily family, bool a, bool b, bool c, bool d, bool e)
    : CRDXColorSpace(CRDXNewColorSpace::NewBaseColorSpace(family, a, b, c, d, e), true) {}
CRDXColorSpace::CRDXColorSpace(CRDXColorProfile const& profile, bool a, bool b, bool c, bool d, bool e)
    : CRDXColorSpace(CRDXNewColorSpace::NewCalColorSpace(profile, a, b, c, d, e), true) {}
CRDXColorSpace::CRDXColorSpace(CRDXColorSpace const& base, unsigned char const* table, unsigned a, unsigned b,
                               unsigned c)
    : CRDXColorSpace(CRDXNewColorSpace::NewIndexedColorSpace(base, table, a, b, c), true) {}

CRDXColorSpaceList CRDXColorSpace::GetDeviceNCsList() const {
    return CRDXColorSpaceList(Call(Proc<RDXColorSpaceList*(RDXColorSpace*)>(kGetCsList), *this));
}

CRDXColorSpaceList CRDXColorSpace::GetNChannelCsList() const {
    RDXColorSpaceList* list = nullptr;
    Ask(At("RDXColorSpaceInterface", "GetNChannelCsList"), *this, &list);
    return CRDXColorSpaceList(list);
}
}  // namespace QOB_T_MT
