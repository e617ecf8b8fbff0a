/*
 * Declares how images, image lists, changed areas and sample sources are made, and the two client
 * classes through which a program supplies pixels on demand. The factories are thin: a Maker or a
 * static function names a proc of the library and passes its arguments on. For images on demand,
 * the program derives from a client class and hands the object to CRDXNewVirtualImage, which
 * returns a container. The handle classes further down wrap such containers and lead from them
 * back to the client, its tiles or its images.
 */
#pragma once

#include "sorvik/public/include/source/Callbacks.h"
#include "sorvik/public/include/source/CoreObjects.h"
#include "sorvik/public/include/source/RDXPaint.h"

// Images, also those that the program makes piece by piece, and what they are made from.
namespace QOB_T_MT {
struct RDXChangedArea;
struct RDXLayer;
struct RDXOPI;

enum class RDXOPIType : std::uint32_t {};

using CRDXChangedAreaBase = Handle<RDXChangedArea>;
using CRDXLayerBase = Handle<RDXLayer>;
using CRDXOPIBase = Handle<RDXOPI>;
using CRDXOPI = CRDXOPIBase;

// Samples for functions and meshes.
struct CRDXNewDataSource {
    static bool Init() { return GetGlobalRDXNewDataSourceInterfaceProcs(); }
    // A Maker with the parameter list (...) does not state what the proc expects, so the
    // declaration gives no help with the number, order or types of the arguments. They have to be
    // taken from the proc itself.
    static constexpr Maker<RDXDataSource*(...)> NewSampleFunctionDataSource{
        At("RDXNewDataSourceInterface", "NewSampleFunctionDataSource")};
    static constexpr Maker<RDXDataSource*(...)> NewStreamMeshDataSource{
        At("RDXNewDataSourceInterface", "NewStreamMeshDataSource")};
    static constexpr Maker<RDXDataSource*(...)> NewFloatStreamMeshDataSource{
        At("RDXNewDataSourceInterface", "NewFloatStreamMeshDataSource")};
    static constexpr Maker<RDXDataSource*(...)> NewFloatArrayMeshDataSource{
        At("RDXNewDataSourceInterface", "NewFloatArrayMeshDataSource")};
    static constexpr Maker<RDXDataSource*(...)> NewBitArrayMeshDataSource{
        At("RDXNewDataSourceInterface", "NewBitArrayMeshDataSource")};
};

// Stands for an image that a print service puts in.
struct CRDXNewOPI {
    static bool Init() { return GetGlobalRDXNewOPIInterfaceProcs(); }
    // The type of the rectangles picks the overload: real coordinates go to NewOPIV4 with one more
    // float at the end, integer ones to NewOPI. Both rectangles must be of the same kind.
    static RDXOPI* NewOPI(RDXOPIType type, SVKRealCoordRect const& crop, SVKRealCoordRect const& bounds,
                          char const* fileName, bool flag, char const* text, int a, int b, float c) {
        return Make<RDXOPI>(At("RDXNewOPIInterface", "NewOPIV4"), type, crop, bounds, fileName, flag, text, a, b, c);
    }
    static RDXOPI* NewOPI(RDXOPIType type, SVKIntCoordRect const& crop, SVKIntCoordRect const& bounds,
                          char const* fileName, bool flag, char const* text, int a, int b) {
        return Make<RDXOPI>(At("RDXNewOPIInterface", "NewOPI"), type, crop, bounds, fileName, flag, text, a, b);
    }
};

// Pixels in memory. The flags hold the family of colours in the bits 0, 1 and 3, and an option of it in bit 4.
struct _t_RDXImageRecord {
    // The edges have 16 bits, so no coordinate can go beyond 32767. The height is bottom minus
    // top, and a negative one counts as no rows.
    std::int16_t left = 0, top = 0, right = 0, bottom = 0;
    std::uint32_t flags = 0;
    std::uint32_t bitsPerPixel = 0;
    // Rows times this value is the size of the pixel buffer, so it has to include any padding: 10
    // rows of 32 bytes need 320 bytes behind pixels.
    std::uint32_t byteWidth = 0;  // of a row
    unsigned char* pixels = nullptr;
    // Null means that the pixels hold colours directly; only with a table is colorCount read.
    unsigned char const* colorTable = nullptr;
    std::uint32_t colorCount = 0;
};

struct CRDXNewImage {
    static bool Init() { return GetGlobalRDXNewImageInterfaceProcs(); }
    static constexpr Maker<RDXImage*(...)> NewImageAlloc{At("RDXNewImageInterface", "NewAlloc")};
    static constexpr Maker<RDXImage*(...)> NewImage{At("RDXNewImageInterface", "NewImage")};
    static constexpr Maker<RDXImage*(...)> NewImageProducer{At("RDXNewImageInterface", "NewImageProducer")};
    static constexpr Maker<RDXImage*(...)> NewImageDDB{At("RDXNewImageInterface", "NewDDB")};
    // The pixels stay the caller's. Null for a family of colours that there is not.
    static RDXImage* NewImageImageRec(_t_RDXImageRecord const* record, CRDXColorProfile const& profile,
                                      CRDXOPI const& opi);
};

struct CRDXNewImageList {
    static bool Init() { return GetGlobalRDXNewImageListInterfaceProcs(); }
    static constexpr Maker<RDXImageList*(...)> NewImageList{At("RDXNewImageListInterface", "NewImageList")};
};

struct CRDXNewChangedArea {
    static bool Init() { return GetGlobalRDXNewChangedAreaInterfaceProcs(); }
    static constexpr Maker<RDXChangedArea*(...)> NewChangedArea{At("RDXNewChangedAreaInterface", "NewChangedArea")};
};

// An image whose pixels the program makes when they are needed. What its operations return is an error, or none.
class RDXVirtualImageProducer : public CQOBVirtualClientBase {
public:
    // Each of these four fills its argument and returns an empty error on success. When an error
    // comes back, the argument is dropped and the library gets null or zero instead.
    virtual CQOBError InstantiateImage(CRDXImage& image) = 0;
    virtual CQOBError GetExistingCompressionParams(CZUVDictionary& parameters) = 0;
    virtual CQOBError IsJPEGProgressive(bool& progressive) = 0;
    virtual CQOBError GetExistingCompressionStream(CQOBSimpleStream& stream) = 0;
};

class CRDXVirtualImageProducer : public Handle<QOBContainer> {
public:
    using Handle::Handle;
    // Leads from the container back to the object of the program. It comes as a bare pointer, so
    // holding it does not keep the producer alive.
    RDXVirtualImageProducer* GetProducer() const {
        return Get<RDXVirtualImageProducer*>(Own("RDXVirtualImageInterface", "GetProducer"), *this, kDelete);
    }
};

class CRDXVirtualImageTile : public Handle<QOBContainer> {
public:
    CRDXVirtualImageTile() = default;
    // A container that is not null must offer GetBuffer, so a wrong object is noticed here and not
    // at its first use. Null makes an empty tile without a check.
    CRDXVirtualImageTile(QOBContainer* tile, bool adopt = false) : Handle(tile, adopt) {
        if (tile) Require(Own("RDXVirtualImageInterface", "GetBuffer"), *this);
    }
};

// Gives the tiles of an image one after the other.
class RDXVirtualImageIterator : public CQOBVirtualClientBase {
public:
    // There is no error to return here, unlike in the producer: a failure can only be reported by
    // throwing, which the callback catches through Guarded.
    virtual CRDXVirtualImageTile GetTile() = 0;
};

class CRDXVirtualImageIterator : public Handle<QOBContainer> {
public:
    using Handle::Handle;
    virtual ~CRDXVirtualImageIterator() = default;
    // The pointer turns into a tile through the constructor above, so it is checked for GetBuffer
    // and is not adopted.
    virtual CRDXVirtualImageTile GetTile() const {
        return Get<QOBContainer*>(Own("RDXVirtualImageIteratorInterface", "GetTile"), *this);
    }
    virtual CRDXImage GetTileImage() const {
        return Get<RDXImage*>(Own("RDXVirtualImageIteratorInterface", "GetTileImage"), *this);
    }
};

struct CRDXNewVirtualImage {
    static bool Init() { return GetGlobalRDXNewVirtualImageInterfaceProcs(); }
    static QOBContainer* NewVirtualImageProducer(RDXVirtualImageProducer* client);
    static QOBContainer* NewVirtualImageIterator(RDXVirtualImageIterator* client);
    static QOBContainer* NewVirtualImageTile(TQOBSharedBuffer<unsigned char> const& pixels,
                                             SVKIntCoordRect const& bounds, unsigned byteWidth) {
        // If the proc cannot be asked, the result is null, so the caller has to test it before
        // use.
        return AskOr<QOBContainer*>(nullptr, At("RDXNewVirtualImageInterface", "NewVirtualImageTile"), pixels, bounds,
                                    byteWidth);
    }
};
}  // namespace QOB_T_MT
