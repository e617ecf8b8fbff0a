#pragma once

#include "sorvik/public/include/source/RDXPaint.h"
#include "sorvik/public/include/source/RDXPath.h"

namespace QOB_T_MT {
// A part of a drawing of any kind.
class CRDXGraphicBase : public Handle<RDXGraphic> {
public:
    using Handle::Handle;

    RDXGraphicType GetType() const {
        RDXGraphicType type{};
        Call(Graphic::GetType, *this, &type);
        return type;
    }
    void SetUserData(void const* data, RDXUserDataCallback callback) const {
        Call(Graphic::SetUserData, *this, data, callback);
    }
    void const* GetUserData() const {
        void const* data = nullptr;
        RDXUserDataCallback callback = nullptr;
        Call(Graphic::GetUserData, *this, &data, &callback);
        return data;
    }
    void ReplaceThisGraphic(CRDXGraphicBase const& replacement) const {
        Call(Graphic::ReplaceThisGraphic, *this, replacement);
    }

protected:
    // Empty for a graphic of another kind.
    CRDXGraphicBase(RDXGraphic* graphic, bool adopt, RDXGraphicType type) : Handle(graphic, adopt) {
        if (graphic && GetType() != type) *this = {};
    }
};

// A path with its paint.
class CRDXGraphic : public CRDXGraphicBase {
public:
    CRDXGraphic() = default;
    CRDXGraphic(RDXGraphic* graphic, bool adopt = false) : CRDXGraphicBase(graphic, adopt, RDXGraphicType::kLeaf) {}

    void SetColorServer(CRDXPaint const& paint, SVKCoordMatrix const* matrix = nullptr) const {
        Call(Graphic::SetColorServer, *this, paint, matrix);
    }
    CRDXPaint GetColorServer() const {
        RDXPaint* paint = nullptr;
        SVKCoordMatrix matrix;
        Call(Graphic::GetColorServer, *this, &paint, &matrix);
        return CRDXPaint(paint);
    }
    void SetAlpha(float alpha) const { Call(Graphic::SetAlpha, *this, alpha); }
    float GetAlpha() const {
        float alpha = 1;
        Call(Graphic::GetAlpha, *this, &alpha);
        return alpha;
    }
    void SetPath(CRDXPath const& path, SVKCoordMatrix const* matrix = nullptr) const {
        Call(Graphic::SetPath, *this, path, matrix);
    }
    CRDXPath GetPath() const {
        RDXPath* path = nullptr;
        Call(Graphic::GetPath, *this, &path, nullptr);
        return CRDXPath(path);
    }
};

// Graphics that are drawn one after the other under one matrix.
class CRDXGraphicGroup : public CRDXGraphicBase {
public:
    CRDXGraphicGroup() = default;
    CRDXGraphicGroup(RDXGraphic* graphic, bool adopt = false)
        : CRDXGraphicBase(graphic, adopt, RDXGraphicType::kGroup) {}

    void SetGroupMatrix(SVKCoordMatrix const& matrix) const { Call(Group::SetGroupMatrix, *this, &matrix); }
    SVKCoordMatrix GetGroupMatrix() const {
        SVKCoordMatrix matrix;
        Call(Group::GetGroupMatrix, *this, &matrix);
        return matrix;
    }
    void SetGroupGraphic(CRDXGraphicBase const& graphic) const { Call(Group::SetGroupGraphic, *this, graphic); }
    CRDXGraphicBase GetGroupGraphic() const {
        RDXGraphic* graphic = nullptr;
        Call(Group::GetGroupGraphic, *this, &graphic);
        return CRDXGraphicBase(graphic);
    }
    void SetGroupNamedDict(CQOBStringAtom const& name, CZUVDictionary const& dictionary) const {
        Call(Group::SetGroupNamedDict, *this, name, dictionary);
    }
    SVKRealCoordRect GetBoundingBox(SVKRealCoordRect box = {}) const {
        Call(Group::GetBoundingBox, *this, &box);
        return box;
    }
    void AppendGraphic(CRDXGraphicBase const& child) const { Call(Group::AppendGraphic, *this, child); }
    void PrependGraphic(CRDXGraphicBase const& child) const { Call(Group::PrependGraphic, *this, child); }
    void AttachSymbol(CRDXGraphicBase const& symbol) const { Call(Group::AttachSymbol, *this, symbol); }
};

// Walks a drawing. Begins on the group that it was made over.
class CRDXGraphicIterator : public Handle<RDXGraphicIterator> {
public:
    explicit CRDXGraphicIterator(CRDXGraphicGroup const& group, std::uint32_t (*filter)(void*) = nullptr,
                                 void* data = nullptr)
        : Handle(New(Iterator::NewRDXGraphicIterator, group, filter, data), true) {}

    void Descend() const { Call(Iterator::Descend, *this); }
    void Ascend() const { Call(Iterator::Ascend, *this); }
    void Advance() const { Call(Iterator::Advance, *this); }
    CRDXGraphicBase PeekCurGraphic() const {
        RDXGraphic* graphic = nullptr;
        Call(Iterator::PeekCurGraphic, *this, &graphic);
        return CRDXGraphicBase(graphic);
    }
};

using RDXBlendingMode = std::uint32_t;
using SVKRenderIntent = std::uint32_t;

struct CRDXNewGraphic {
    static RDXGraphic* NewRDXGraphicLeaf(CRDXPaint const& paint, SVKCoordMatrix const* paintMatrix,
                                         CRDXPath const& path, SVKCoordMatrix const* pathMatrix) {
        return New(Graphic::NewRDXGraphicLeaf, paint, paintMatrix, path, pathMatrix);
    }
    static RDXGraphic* NewRDXGraphicLeaf(CRDXPath const& path, SVKCoordMatrix const* pathMatrix, CRDXPaint const& paint,
                                         SVKCoordMatrix const* paintMatrix, float alpha, bool a,
                                         CRDXPaint const& alphaPaint, SVKCoordMatrix const* alphaPaintMatrix, bool b,
                                         bool c, bool d, bool e, RDXBlendingMode blendingMode, SVKRenderIntent intent,
                                         CRDXFunction const& f, CRDXFunction const& g, CRDXFunctionList const& h,
                                         QOBContainer* buffer, unsigned i) {
        return New(Graphic::NewRDXFullGraphicLeaf, path, pathMatrix, paint, paintMatrix, a, alpha, alphaPaint,
                   alphaPaintMatrix, b, c, d, e, blendingMode, intent, f, g, h, buffer, i);
    }
};

struct CRDXNewGraphicGroup {
    static RDXGraphic* NewRectGroup(unsigned options, SVKCoordMatrix const* matrix, RDXGraphic* groupGraphic,
                                    RDXColorSpace* colorSpace, QOBStringAtom* name, ZUVDictionary* dictionary) {
        return New(Group::NewGroup, nullptr, matrix, options, groupGraphic, colorSpace, name, dictionary, nullptr);
    }
    static RDXGraphic* NewPathGroup(RDXPath* path, unsigned options, SVKCoordMatrix const* matrix) {
        return New(Group::NewGroup, path, matrix, options, nullptr, nullptr, nullptr, nullptr, nullptr);
    }
    static RDXGraphic* NewStreamPathGroup(QOBContainer* stream, RDXPath* path, unsigned options,
                                          SVKCoordMatrix const* matrix) {
        return New(Group::NewGroup, path, matrix, options, nullptr, nullptr, nullptr, nullptr, stream);
    }
};
}  // namespace QOB_T_MT
