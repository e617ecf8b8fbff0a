#pragma once

#include "sorvik/public/include/source/QOBStringAtom.h"
#include "sorvik/public/include/source/RDXColor.h"

namespace QOB_T_MT {
using CRDXPaintBase = Handle<RDXPaint>;
class CRDXPaint : public CRDXPaintBase {
public:
    using CRDXPaintBase::CRDXPaintBase;
    RDXPaintType GetType() const { return Call(Paint::GetType, *this); }
    float const* GetConstantColorValues() const { return Call(Paint::GetConstantColorValues, *this); }
};

struct CRDXNewPaint {
    static RDXPaint* NewConstantServer(CRDXColorSpace const& colorSpace, float const* values) {
        return New(Paint::NewConstantServer, colorSpace, values);
    }
    static RDXPaint* NewAxialShadingServer(CRDXColorSpace const& colorSpace, RDXAxialShading_t const* shading,
                                           CRDXFunctionList const& functions, SVKCoordMatrix const* matrix,
                                           float const* background, SVKRealCoordRect const* bounds, bool flag) {
        return New(Paint::NewAxialShadingServer, colorSpace, shading, functions, matrix, background, bounds, flag);
    }
    static RDXPaint* NewRadialShadingServer(CRDXColorSpace const& colorSpace, RDXRadialShading_t const* shading,
                                            CRDXFunctionList const& functions, SVKCoordMatrix const* matrix,
                                            float const* background, SVKRealCoordRect const* bounds, bool flag) {
        return New(Paint::NewRadialShadingServer, colorSpace, shading, functions, matrix, background, bounds, flag);
    }
};

class CZUVDictionary : public Handle<ZUVDictionary> {
public:
    using Handle::Handle;
    void Set(CQOBStringAtom const& key, CQOBStringAtom const& value) const {
        Call(Dictionary::Set, *this, key, value, 0, 0);
    }
};

struct CRDXNewDictionary {
    static ZUVDictionary* NewDictionary() { return New(Dictionary::NewDictionary); }
};
}  // namespace QOB_T_MT
