#pragma once

#include "sorvik/public/include/source/RDXPaint.h"
#include "sorvik/public/include/source/RDXPath.h"

namespace QOB_T_MT {
class CRDXGraphicGroup;

// A part of a drawing of any kind.
class CRDXGraphicBase : public Handle<RDXGraphic> {
public:
    using Handle::Handle;

    RDXGraphicType GetType() const {
        RDXGraphicType type{};
        Call(Graphic::GetType, *this, &type);
        return type;
    }
    CRDXGraphicGroup GetParentGraphic() const;  // empty when it is in no group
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

inline CRDXGraphicGroup CRDXGraphicBase::GetParentGraphic() const {
    RDXGraphic* parent = nullptr;
    Ask(At("RDXGraphicBaseInterface", "GetParentGraphic"), *this, &parent);
    return CRDXGraphicGroup(parent);
}

// Walks a drawing. Begins on the group that it was made over.
using CRDXGraphicIteratorBase = Handle<RDXGraphicIterator>;
class CRDXGraphicIterator : public CRDXGraphicIteratorBase {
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
    CRDXGraphicBase CloneCurGraphic() const {
        RDXGraphic* graphic = nullptr;
        Ask(At("RDXGraphicIteratorInterface", "CloneCurGraphic"), *this, &graphic);
        return {graphic, true};
    }
    CRDXGraphicBase RemoveAndKeepCurGraphic() const {
        RDXGraphic* graphic = nullptr;
        Ask(At("RDXGraphicIteratorInterface", "RemoveAndKeepCurGraphic"), *this, &graphic);
        return {graphic, true};
    }
    void AppendToCurGraphic(CRDXGraphicBase const& graphic) const {
        Ask(At("RDXGraphicIteratorInterface", "AppendToCurGraphic"), *this, graphic);
    }
    void PrependToCurGraphic(CRDXGraphicBase const& graphic) const {
        Ask(At("RDXGraphicIteratorInterface", "PrependToCurGraphic"), *this, graphic);
    }
    void ReplaceCurGraphic(CRDXGraphicBase const& graphic) const {
        Ask(At("RDXGraphicIteratorInterface", "ReplaceCurGraphic"), *this, graphic);
    }
};

struct CRDXNewGraphicIterator {
    static bool Init() { return GetGlobalRDXNewGraphicIteratorInterfaceProcs(); }
    static RDXGraphicIterator* NewRDXGraphicIterator(CRDXGraphicGroup const& group, std::uint32_t (*filter)(void*),
                                                     void* data) {
        return New(Iterator::NewRDXGraphicIterator, group, filter, data);
    }
};

struct CRDXNewGraphic {
    static bool Init() { return GetGlobalRDXNewGraphicInterfaceProcs(); }

    static RDXGraphic* NewRDXGraphicLeaf(CRDXPaint const& paint, SVKCoordMatrix const* paintMatrix,
                                         CRDXPath const& path, SVKCoordMatrix const* pathMatrix) {
        return New(Graphic::NewRDXGraphicLeaf, paint, paintMatrix, path, pathMatrix);
    }
    static RDXGraphic* NewRDXGraphicLeaf(CRDXPath const& path, SVKCoordMatrix const* pathMatrix, CRDXPaint const& paint,
                                         SVKCoordMatrix const* paintMatrix, float alpha, bool a,
                                         CRDXPaint const& alphaPaint, SVKCoordMatrix const* alphaPaintMatrix, bool b,
                                         bool c, bool d, bool e, RDXBlendingMode blendingMode, SVKRenderIntent intent,
                                         CRDXFunction const& f, CRDXFunction const& g, CRDXFunctionList const& h,
                                         TQOBSharedBuffer<unsigned short> const& buffer, unsigned i) {
        return New(Graphic::NewRDXFullGraphicLeaf, path, pathMatrix, paint, paintMatrix, a, alpha, alphaPaint,
                   alphaPaintMatrix, b, c, d, e, blendingMode, intent, f, g, h, buffer, i);
    }
    static RDXGraphic* NewRDXGraphicMetadataPrint(float a, float b, CRDXHalftoneBase const& halftone) {
        return Make<RDXGraphic>(At("RDXNewGraphicInterface", "NewRDXGraphicMetadata"), halftone, a, b);
    }
    static RDXGraphic* NewRDXGraphicMetadataDict(CQOBStringAtom const& name, CZUVDictionary const& dictionary) {
        return Make<RDXGraphic>(At("RDXNewGraphicInterface", "NewRDXGraphicMetadataDict"), name, dictionary);
    }
};

struct CRDXNewGraphicGroup {
    static bool Init() { return GetGlobalRDXNewGraphicGroupInterfaceProcs(); }

    static RDXGraphic* NewRectGroup(unsigned options, SVKCoordMatrix const* matrix, RDXGraphic* groupGraphic,
                                    RDXColorSpace* colorSpace, QOBStringAtom* name, ZUVDictionary* dictionary) {
        return New(Group::NewGroup, nullptr, matrix, options, groupGraphic, colorSpace, name, dictionary, nullptr);
    }
    static RDXGraphic* NewPathGroup(RDXPath* path, unsigned options, SVKCoordMatrix const* matrix) {
        return New(Group::NewGroup, path, matrix, options, nullptr, nullptr, nullptr, nullptr, nullptr);
    }
    static RDXGraphic* NewStreamPathGroup(CQOBPositionableStream const& stream, RDXPath* path, unsigned options,
                                          SVKCoordMatrix const* matrix) {
        return New(Group::NewGroup, path, matrix, options, nullptr, nullptr, nullptr, nullptr, stream);
    }
    // Like a full leaf, with a second paint for the stroke.
    static RDXGraphic* NewFillAndStrokeGroup(CRDXPath const& path, SVKCoordMatrix const* pathMatrix,
                                             CRDXPaint const& fill, SVKCoordMatrix const* fillMatrix, float fillAlpha,
                                             bool a, CRDXPaint const& stroke, SVKCoordMatrix const* strokeMatrix,
                                             float strokeAlpha, bool b, CRDXPaint const& alphaPaint,
                                             SVKCoordMatrix const* alphaPaintMatrix, bool c, bool d, bool e, bool f,
                                             RDXBlendingMode blendingMode, SVKRenderIntent intent,
                                             CRDXFunction const& g, CRDXFunction const& h, CRDXFunctionList const& i,
                                             TQOBSharedBuffer<unsigned short> const& buffer, unsigned j) {
        return Make<RDXGraphic>(At("RDXNewGraphicGroupInterface", "NewFillAndStrokeGroup"), path, pathMatrix, fill,
                                fillMatrix, a, fillAlpha, strokeAlpha, stroke, strokeMatrix, b, alphaPaint,
                                alphaPaintMatrix, c, d, e, f, blendingMode, intent, g, h, i, buffer, j);
    }
};
}  // namespace QOB_T_MT
