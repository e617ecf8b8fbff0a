#pragma once

#include "sorvik/public/include/source/RDXGraphic.h"

// The graphics that images are made of.

// How the leaves and the group of a shape are told apart. Set by address, compared by text.
inline constexpr char kFillTag[] = "fill";
inline constexpr char kStrokeTag[] = "stroke";
inline constexpr char kShapeTag[] = "Node";

// Options of groups.
constexpr unsigned kPlainGroup = 8;
constexpr unsigned kStyledGroup = 9;

void UserDataDummyCallback(void* data, RDXGraphicUserDataCallbackMode mode);

// With a stroke record it is an outline to stroke, else one to fill.
QOB_T_MT::CRDXPath MakePath(QOB_T_MT::CZUVBezierPath const& points, bool evenOdd = false,
                            QOB_T_MT::_t_RDXStrokeParameters const* stroke = nullptr);

QOB_T_MT::CRDXGraphic MakeLeaf(QOB_T_MT::CRDXPath const& path, QOB_T_MT::CRDXPaint const& paint, float alpha,
                               QOB_T_MT::CRDXPaint const& alphaPaint, char const* tag);

QOB_T_MT::CRDXGraphicGroup MakeGroup(unsigned options = kPlainGroup, SVKCoordMatrix const* matrix = nullptr,
                                     QOB_T_MT::CRDXGraphicBase const& groupGraphic = {},
                                     QOB_T_MT::CRDXColorSpace const& colorSpace = {});

// A group's opacity is the alpha of a leaf without paint that covers the group. Until the group has its content, the
// leaf covers everything.
constexpr SVKRealCoordRect kEverywhere{-32767, -32767, 65535, 65535};
QOB_T_MT::CRDXGraphic MakeOpacityLeaf(SVKRealCoordRect const& box, float opacity);
void FitOpacityLeaf(QOB_T_MT::CRDXGraphic const& leaf, QOB_T_MT::CRDXGraphicGroup const& group);
