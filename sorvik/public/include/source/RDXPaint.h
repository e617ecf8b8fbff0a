/*
 * Wraps the paints of the library: solid colours, shadings, patterns, soft masks, images and EPS
 * content, along with paint lists and dictionaries. CRDXPaint reads a paint, while CRDXNewPaint
 * makes one and passes its arguments on almost unchanged. Its functions return bare pointers that
 * carry a reference, so the caller should put the result in a handle with the adopt flag set.
 * Content that comes as a port is first turned into its display list and then takes the same way
 * as a list.
 */
#pragma once

#include "sorvik/public/include/source/QOBStringAtom.h"
#include "sorvik/public/include/source/RDXColor.h"

namespace QOB_T_MT {
// Only the name is known in this header. Whatever needs the full class, such as passing a group to
// a proc, is therefore defined in RDXPaint.cpp and not inline.
class CRDXGraphicGroup;
struct RDXPaintList;

using CRDXPaintBase = Handle<RDXPaint>;
class CRDXPaint : public CRDXPaintBase {
public:
    using CRDXPaintBase::CRDXPaintBase;
    RDXPaintType GetType() const { return Call(Paint::GetType, *this); }
    // The pointer comes without a length. How many values there are has to be known from the
    // colour space, which can be had through GetPatternParameters only for a pattern.
    float const* GetConstantColorValues() const { return Call(Paint::GetConstantColorValues, *this); }

    // What a pattern is made of, as far as there is a place for it: any pointer may be null. An object that does not
    // come back leaves its place empty.
    void GetPatternParameters(CRDXDisplayListPort* content, SVKCoordMatrix*, SVKRealCoordRect* bounds,
                              _t_SVKFloatPoint* step, unsigned*, CRDXPaint*, unsigned*, CRDXColorSpace*,
                              float const** values, CRDXFunction*) const;
    // The content is a reference here, and its type alone picks the overload. Unlike the other
    // places it cannot be left out, and a pattern whose content is of another kind leaves it
    // empty.
    void GetPatternParameters(CRDXDisplayList& content, SVKCoordMatrix*, SVKRealCoordRect* bounds,
                              _t_SVKFloatPoint* step, unsigned*, CRDXPaint*, unsigned*, CRDXColorSpace*,
                              float const** values, CRDXFunction*) const;
    void GetPatternParameters(CRDXGraphicGroup& content, SVKCoordMatrix*, SVKRealCoordRect* bounds,
                              _t_SVKFloatPoint* step, unsigned*, CRDXPaint*, unsigned*, CRDXColorSpace*,
                              float const** values, CRDXFunction*) const;
};

using CRDXPaintListBase = Handle<RDXPaintList>;
class CRDXPaintList : public CRDXPaintListBase {
public:
    using CRDXPaintListBase::CRDXPaintListBase;
};

struct CRDXNewPaint {
    static bool Init() { return GetGlobalRDXNewPaintInterfaceProcs(); }

    // No length goes along with values, so nothing here can notice an array that is too short for
    // the colour space.
    static RDXPaint* NewConstantServer(CRDXColorSpace const& colorSpace, float const* values) {
        return New(Paint::NewConstantServer, colorSpace, values);
    }

    // Shadings: the background and the bounds may be null.
    static RDXPaint* NewAxialShadingServer(CRDXColorSpace const& colorSpace, RDXAxialShading_t const* shading,
                                           CRDXFunctionList const& functions, SVKCoordMatrix const* matrix,
                                           float const* background, SVKRealCoordRect const* bounds, bool flag) {
        // Axial and radial shadings take the functions before the matrix. The mesh and lattice
        // shadings below take the matrix first, so an argument list cannot be copied from one to
        // the other.
        return New(Paint::NewAxialShadingServer, colorSpace, shading, functions, matrix, background, bounds, flag);
    }
    static RDXPaint* NewRadialShadingServer(CRDXColorSpace const& colorSpace, RDXRadialShading_t const* shading,
                                            CRDXFunctionList const& functions, SVKCoordMatrix const* matrix,
                                            float const* background, SVKRealCoordRect const* bounds, bool flag) {
        return New(Paint::NewRadialShadingServer, colorSpace, shading, functions, matrix, background, bounds, flag);
    }
    static RDXPaint* NewFunctionShadingServer(CRDXColorSpace const& colorSpace, RDXFunctionShading_t const* shading,
                                              CRDXFunctionList const& functions, SVKCoordMatrix const* matrix,
                                              float const* background, SVKRealCoordRect const* bounds, bool flag) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewFunctionShadingServer"), colorSpace, shading, functions,
                              matrix, background, bounds, flag);
    }
    // The mesh arrives as a data source, as made by the mesh functions of CRDXNewDataSource. The
    // type must fit the layout of that source, since the two are passed side by side and not
    // compared here.
    static RDXPaint* NewMeshShadingServer(CRDXColorSpace const& colorSpace, RDXMeshShadingType_t type,
                                          CRDXDataSource const& mesh, SVKCoordMatrix const* matrix,
                                          CRDXFunctionList const& functions, float const* background,
                                          SVKRealCoordRect const* bounds, bool a, bool b) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewMeshShadingServer"), colorSpace, type, mesh, matrix,
                              functions, background, bounds, a, b);
    }
    // The number of columns is passed but no number of rows, so the extent in the other direction
    // has to come from the data source.
    static RDXPaint* NewLatticeShadingServer(CRDXColorSpace const& colorSpace, CRDXDataSource const& lattice,
                                             unsigned columns, SVKCoordMatrix const* matrix,
                                             CRDXFunctionList const& functions, float const* background,
                                             SVKRealCoordRect const* bounds, bool a, bool b) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewLatticeShadingServer"), colorSpace, lattice, columns,
                              matrix, functions, background, bounds, a, b);
    }
    // The six floats stand next to each other and go on in the same order. Swapping two of them
    // still compiles, so a call has to be compared with this list one by one.
    static RDXPaint* NewGradientServer(RDXGradient* gradient, SVKCoordMatrix const* matrix, float a, float b, float c,
                                       float d, float e, float f, unsigned type, CRDXFunction const& function) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewGradientServer"), gradient, matrix, a, b, c, d, e, f, type,
                              function);
    }

    // Patterns and soft masks draw something else: a display list, that of a port, or a group.
    static RDXPaint* NewPatternServer2(CRDXDisplayList const& content, SVKCoordMatrix const* matrix,
                                       SVKRealCoordRect const* bounds, _t_SVKFloatPoint const* step,
                                       CRDXColorSpace const& colorSpace, float const* values, unsigned a, unsigned b) {
        // The 2 in the name of this function is not in that of the proc: it asks for
        // NewPatternServer, and the port version below ends up here too.
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewPatternServer"), content, matrix, bounds, step, colorSpace,
                              values, a, b);
    }
    static RDXPaint* NewPatternServer(CRDXDisplayListPort const& content, SVKCoordMatrix const* matrix,
                                      SVKRealCoordRect const* bounds, _t_SVKFloatPoint const* step,
                                      CRDXColorSpace const& colorSpace, float const* values, unsigned a, unsigned b) {
        // The display list is a temporary handle that lives until the whole call has returned, so
        // the list is held while the paint is being made.
        return NewPatternServer2(DisplayListOf(content), matrix, bounds, step, colorSpace, values, a, b);
    }
    static RDXPaint* NewPatternGroupServer(CRDXGraphicGroup const& content, SVKCoordMatrix const* matrix,
                                           _t_SVKFloatPoint const* step, unsigned a, CRDXPaint const& paint,
                                           unsigned b);
    // The transfer function is a handle and may be passed empty as far as the type goes, while
    // matrix, bounds and background are plain pointers. The type is an unsigned number that is
    // passed on unchecked.
    static RDXPaint* NewSoftMaskServer2(CRDXDisplayList const& content, SVKCoordMatrix const* matrix,
                                        SVKRealCoordRect const* bounds, unsigned type, CRDXColorSpace const& colorSpace,
                                        float const* background, CRDXFunction const& transfer) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewSoftMaskServer"), content, matrix, bounds, type,
                              colorSpace, background, transfer);
    }
    static RDXPaint* NewSoftMaskServer(CRDXDisplayListPort const& content, SVKCoordMatrix const* matrix,
                                       SVKRealCoordRect const* bounds, unsigned type, CRDXColorSpace const& colorSpace,
                                       float const* background, CRDXFunction const& transfer) {
        // Same way as for patterns: the port only serves to find its display list, and the port
        // itself is not passed to the proc that makes the paint.
        return NewSoftMaskServer2(DisplayListOf(content), matrix, bounds, type, colorSpace, background, transfer);
    }
    static RDXPaint* NewSoftMaskGroupServer(CRDXGraphicGroup const& content, SVKCoordMatrix const* matrix,
                                            unsigned type, CRDXColorSpace const& colorSpace, float const* background,
                                            CRDXFunction const& transfer);

    static RDXPaint* NewImageServer(CRDXImage const& image, SVKCoordMatrix const* matrix, int a, unsigned b) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewImageServer"), image, matrix, a, b);
    }
    // The images of a composite come as one list with a single matrix for all of them. The second
    // version takes finished paints instead and has no matrix of its own.
    static RDXPaint* NewCompositeServer(CRDXImageList const& images, SVKCoordMatrix const* matrix) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewCompositeServer"), images, matrix);
    }
    static RDXPaint* NewCompositeServer2(CRDXPaintList const& paints) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewCompositeServer2"), paints);
    }
    // The three EPS versions are chosen by name, not by overload. This one takes bounds in whole
    // numbers, the third takes them as real numbers, and the second has no bounds but a preview
    // image and two matrices.
    static RDXPaint* NewEPSServer(CRDXEPSClientBase const& client, SVKIntCoordRect const* bounds,
                                  SVKCoordMatrix const* matrix, DictionaryContainer* options) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewEPSServer"), client, bounds, matrix, options);
    }
    static RDXPaint* NewEPSServer2(CRDXEPSClientBase const& client, CRDXImage const& preview, SVKCoordMatrix const* a,
                                   SVKCoordMatrix const* b, DictionaryContainer* options) {
        // Both matrices have the same type, so mixing up a and b goes unnoticed by the compiler.
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewEPSServer2"), client, preview, a, b, options);
    }
    static RDXPaint* NewEPSServer3(CRDXEPSClientBase const& client, SVKRealCoordRect const* bounds,
                                   SVKCoordMatrix const* matrix, DictionaryContainer* options) {
        return Make<RDXPaint>(At("RDXNewPaintInterface", "NewEPSServer3"), client, bounds, matrix, options);
    }

private:
    // Shared by the port versions of patterns and soft masks, so that both hand a display list to
    // the proc.
    static CRDXDisplayList DisplayListOf(CRDXDisplayListPort const& port) {
        // Starts as null, so that a call that writes no list yields an empty handle instead of one
        // on a stray pointer.
        RDXDisplayList* list = nullptr;
        Ask(At("RDXDisplayListPortInterface", "GetDisplayList"), port, &list);
        // The list is not adopted: it belongs to the port, and the handle adds a reference of its
        // own. Adopting it would release a reference that was never given to this function.
        return CRDXDisplayList(list);
    }
};

struct CRDXNewPaintList {
    static bool Init() { return GetGlobalRDXNewPaintListInterfaceProcs(); }
    // Takes a bare pointer, where most factories above take a handle, and makes a list that begins
    // with this one paint.
    static RDXPaintList* NewPaintList(RDXPaint* first) {
        return Make<RDXPaintList>(At("RDXNewPaintListInterface", "NewPaintList"), first);
    }
};

class CZUVDictionary : public Handle<ZUVDictionary> {
public:
    using Handle::Handle;
    // Const refers to the handle only. The dictionary behind it does change, and every other
    // handle on the same dictionary sees the new entry. The value is a string atom like the key,
    // so other kinds of values cannot be set through this method.
    void Set(CQOBStringAtom const& key, CQOBStringAtom const& value) const {
        Call(Dictionary::Set, *this, key, value, 0, 0);
    }
};

struct CRDXNewDictionary {
    static bool Init() { return GetGlobalRDXNewDictionaryInterfaceProcs(); }
    // The result carries a reference; wrap it in a CZUVDictionary with the adopt flag before
    // calling Set.
    static ZUVDictionary* NewDictionary() { return New(Dictionary::NewDictionary); }
};
}  // namespace QOB_T_MT
