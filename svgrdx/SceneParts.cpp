/*
 * Wraps the long creation calls of RDX in short functions that fix the arguments which images do
 * not vary. The opacity functions work as a pair: MakeOpacityLeaf makes the leaf for a given box,
 * and FitOpacityLeaf later gives it the box of the finished group. What is made here is returned
 * to the caller, who puts it into the scene.
 */
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;

// The tags are constants that outlive the leaves, so there is nothing to copy or free.
void UserDataDummyCallback(void*, RDXGraphicUserDataCallbackMode) {}

CRDXPath MakePath(CZUVBezierPath const& points, bool evenOdd, _t_RDXStrokeParameters const* stroke) {
    return CRDXPath(CRDXNewPath::NewBezierPath(points, evenOdd, stroke, false, false, false, ZUVLineCapType::kDefault,
                                               CRDXFunction()),
                    true);
}

CRDXGraphic MakeLeaf(CRDXPath const& path, CRDXPaint const& paint, float alpha, CRDXPaint const& alphaPaint,
                     char const* tag) {
    CRDXGraphic leaf(
        CRDXNewGraphic::NewRDXGraphicLeaf(path, nullptr, paint, nullptr, alpha, false, alphaPaint, nullptr, false,
                                          false, false, false, RDXBlendingMode::kNormal, SVKRenderIntent::kDefault,
                                          CRDXFunction(), CRDXFunction(), CRDXFunctionList(), nullptr, 0),
        true);
    // Stores the address, not the text, so `tag` must live at least as long as the leaf.
    leaf.SetUserData(tag, &UserDataDummyCallback);
    return leaf;
}

CRDXGraphicGroup MakeGroup(unsigned options, SVKCoordMatrix const* matrix, CRDXGraphicBase const& groupGraphic,
                           CRDXColorSpace const& colorSpace) {
    return CRDXGraphicGroup(
        CRDXNewGraphicGroup::NewRectGroup(options, matrix, groupGraphic, colorSpace, CQOBStringAtom(), nullptr), true);
}

CRDXGraphic MakeOpacityLeaf(SVKRealCoordRect const& box, float opacity) {
    CRDXGraphic leaf(CRDXNewGraphic::NewRDXGraphicLeaf(CRDXPaint(), nullptr, MakePath(CZUVBezierPath(box)), nullptr),
                     true);
    leaf.SetAlpha(opacity);
    return leaf;
}

void FitOpacityLeaf(CRDXGraphic const& leaf, CRDXGraphicGroup const& group) {
    // The box is the one the group has now; content added later needs another call.
    leaf.SetPath(MakePath(CZUVBezierPath(group.GetBoundingBox(kEverywhere))));
}
