#pragma once

#include "platform/graphics/RDX/Types.h"
#include "sorvik/public/include/source/Client.h"

namespace QOB_T_MT {
using CRDXPaintBase = Handle<RDXPaint>;
class CRDXPaint : public CRDXPaintBase {
public:
    using CRDXPaintBase::CRDXPaintBase;
    RDXPaintType GetType() const { return Call(Paint::GetType, *this); }
    float const* GetConstantColorValues() const { return Call(Paint::GetConstantColorValues, *this); }
};
// CRDXPaint paint(CRDXNewPaint::NewConstantServer(colorSpace, values), true)
struct CRDXNewPaint {
    static RDXPaint* NewConstantServer(CRDXColorSpace const& colorSpace, float const* values) {
        return New(Paint::NewConstantServer, colorSpace, values);
    }
};
}  // namespace QOB_T_MT
