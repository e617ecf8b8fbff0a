#pragma once

#include "sorvik/public/include/source/QXFont.h"

// Texts in their fonts, lists of them, and what writes them for printers.
namespace QOB_T_MT {
struct QXCustomKern;
struct QXFeatureHarvest;
struct QXGDICache;
struct QXPSEmitter;
struct QXPSFontGenerator;
struct QXRealGlyphPoint;
struct QXText;
struct QXTextWithCTMList;

enum class QXDownloadFauxPref : std::uint32_t {};
enum class QXTTDownloadFormat : std::uint32_t {};
enum class QXTextFlags : std::uint32_t {};
enum class QXToPSFlags : std::uint32_t {};

// Glyphs that are drawings come with their flags.
class CQXText : public Handle<QXText> {
public:
    using Handle::Handle;
    CRDXDisplayList GetNthType3GlyphDesc(unsigned long index, SVKCoordMatrix const& matrix, SVKCoordMatrix& glyphMatrix,
                                         _t_SVKRealCoordPoint& point, unsigned& flags) const {
        RDXDisplayList* drawing = nullptr;
        Ask(Own("QXTextInterface", "GetNthType3GlyphDesc"), *this, index, matrix, &glyphMatrix, &point, &drawing,
            &flags);
        return drawing;
    }
    CRDXDisplayList GetNthType3GlyphDesc(unsigned long index, SVKCoordMatrix& glyphMatrix, unsigned& flags) const {
        RDXDisplayList* drawing = nullptr;
        Ask(Own("QXTextInterface", "GetNthType3GlyphDescV2"), *this, index, &glyphMatrix, &drawing, &flags);
        return drawing;
    }
    CRDXImage GetTextImage(SVKCoordMatrix const& matrix, SVKIntCoordRect const& bounds, QXTextFlags flags, bool& flag,
                           SVKCoordMatrix& imageMatrix) const;
};

struct CQXNewText {
    static QXText* SetupText(QXText* text) {
        GetGlobalQXNewTextInterfaceProcs();
        return text;
    }
    static QXText* NewText(CQXFontDict const& font, SVKCoordMatrix const& matrix,
                           TQOBSharedBuffer<QXRealGlyphPoint> const& glyphs, CQXEncoding const& encoding, bool flag,
                           float const* design, unsigned long designCount, Zorvane_QXWritingDirection direction,
                           TQOBSharedBuffer<unsigned char> const& bytes, TQOBSharedBuffer<unsigned long> const& words,
                           QXEndian endian, QXRasterWarningInfo const& raster, QXWarningInfo const& warning) {
        return New<At("QXNewTextInterfaceV2", "NewText"), At("QXNewTextInterface", "NewText")>(
            raster, warning, font, matrix, glyphs, encoding, flag, design, designCount, direction, bytes, words,
            endian);
    }
    static QXText* NewCPText(CQXFontDict const& font, SVKCoordMatrix const& matrix,
                             TQOBSharedBuffer<unsigned char> const& bytes, _t_SVKFloatPoint const& point,
                             CQXEncoding const& encoding, bool flag, float const* design, unsigned long designCount,
                             Zorvane_QXWritingDirection direction, QXRasterWarningInfo const& raster,
                             QXWarningInfo const& warning) {
        return New<At("QXNewTextInterfaceV2", "NewCPText"), At("QXNewTextInterface", "NewCPText")>(
            raster, warning, font, matrix, bytes, point, encoding, flag, design, designCount, direction);
    }
    static QXText* NewTextFontInstance(CQXFontInstance const& font, TQOBSharedBuffer<QXRealGlyphPoint> const& glyphs,
                                       bool flag, TQOBSharedBuffer<unsigned char> const& bytes,
                                       TQOBSharedBuffer<unsigned long> const& words, QXEndian endian,
                                       QXRasterWarningInfo const& raster, QXWarningInfo const& warning) {
        return New<At("QXNewTextInterfaceV2", "NewFontInstText"), At("QXNewTextInterface", "NewFontInstText")>(
            raster, warning, font, glyphs, flag, bytes, words, endian);
    }
    static QXText* NewTextFontInstanceCP(CQXFontInstance const& font, unsigned char const* bytes, unsigned long count,
                                         _t_SVKFloatPoint const& point, bool flag, QXRasterWarningInfo const& raster,
                                         QXWarningInfo const& warning) {
        return New<At("QXNewTextInterfaceV2", "NewFontInstCPText"), At("QXNewTextInterface", "NewFontInstCPText")>(
            raster, warning, font, bytes, count, flag, point);
    }

private:
    template <std::size_t newer, std::size_t older, class... Args>
    static QXText* New(QXRasterWarningInfo const& raster, QXWarningInfo const& warning, Args const&... args) {
        return NewerOrOlder<QXText>(
            older,
            [&] {
                return MakeLast<QXText>(newer, args..., raster.first, raster.second, raster.third, warning.first,
                                        warning.second, warning.third);
            },
            [&] { return MakeLast<QXText>(older, args..., raster.first, raster.second, raster.third); });
    }
};

struct CQXNewTextList {
    static QXTextList* SetupTextList(QXTextList* list) {
        GetGlobalQXNewTextListInterfaceProcs();
        return list;
    }
    static QXTextList* NewTextList(QXText* text) {
        return MakeLast<QXTextList>(At("QXNewTextListInterface", "NewTextList"), text);
    }
    static constexpr Maker<QXTextList*()> NewEmptyTextList{At("QXNewTextListInterface", "NewEmptyTextList")};
};

class CQXTextList : public CQXTextListBase {
public:
    using CQXTextListBase::CQXTextListBase;
    explicit CQXTextList(CQXText const& text) : Handle(CQXNewTextList::NewTextList(text), true) {
        Require(Own("QXTextListInterface", "AddText"), *this);
    }
    CRDXImage GetTextImage(SVKCoordMatrix const& matrix, SVKIntCoordRect const& bounds, QXTextFlags flags, bool& flag,
                           SVKCoordMatrix& imageMatrix) const {
        RDXImage* image = nullptr;
        std::uint32_t answer = 0;
        Ask(Own("QXTextListInterface", "GetTextImage"), *this, matrix, bounds, flags, &image, &answer, &imageMatrix);
        flag = answer;
        return image;
    }
};

inline CRDXImage CQXText::GetTextImage(SVKCoordMatrix const& matrix, SVKIntCoordRect const& bounds, QXTextFlags flags,
                                       bool& flag, SVKCoordMatrix& imageMatrix) const {
    return CQXTextList(*this).GetTextImage(matrix, bounds, flags, flag, imageMatrix);
}

struct CQXNewTextWithCTMList {
    static QXTextWithCTMList* SetupTextWithCTMList(QXTextWithCTMList* list) {
        GetGlobalQXNewTextWithCTMListInterfaceProcs();
        return list;
    }
    static QXTextWithCTMList* NewTextWithCTMList(QXText* text, SVKCoordMatrix const* matrices, unsigned count) {
        return MakeLast<QXTextWithCTMList>(At("QXNewTextWithCTMListInterface", "NewTextList"), text, matrices, count);
    }
    static constexpr Maker<QXTextWithCTMList*()> NewEmptyTextWithCTMList{
        At("QXNewTextWithCTMListInterface", "NewEmptyTextList")};
};

struct CQXGDICache {
    static QXGDICache* SetupGDICache(QXGDICache* cache) {
        GetGlobalQXGDICacheInterfaceProcs();
        return cache;
    }
    static constexpr Maker<QXGDICache*()> NewGDICache{At("QXGDICacheInterface", "NewGDICache")};
};

struct CQXNewPSEmitter {
    static QXPSEmitter* SetupPSEmitter(QXPSEmitter* emitter) {
        GetGlobalQXNewPSEmitterInterfaceProcs();
        return emitter;
    }
    static constexpr Maker<QXPSEmitter*(CRDXPrintDeviceController&)> NewPSEmitter{
        At("QXNewPSEmitterInterface", "NewPSEmitter")};
};

struct CQXPSFontGenerator {
    static QXPSFontGenerator* SetupPSFontGenerator(QXPSFontGenerator* generator) {
        GetGlobalQXPSFontGeneratorInterfaceProcs();
        return generator;
    }
    static QXPSFontGenerator* NewPSFontGenerator(CQXFontDict const& font, CQOBSimpleStream const& stream,
                                                 QXToPSFlags flags, CQOBStringAtom const& name,
                                                 QXTTDownloadFormat format, float const* design,
                                                 unsigned long designCount, QXDownloadFauxPref faux,
                                                 QXRasterWarningInfo const& raster) {
        return Make<QXPSFontGenerator>(At("QXPSFontGeneratorInterface", "NewPSFontGenerator"), font, stream, flags,
                                       name, format, design, designCount, faux, raster.first, raster.second,
                                       raster.third);
    }
};

struct CQXFeatureHarvest {
    static QXFeatureHarvest* SetupFeatureHarvest(QXFeatureHarvest* harvest) {
        GetGlobalQXFeatureHarvestInterfaceProcs();
        return harvest;
    }
    static constexpr Maker<QXFeatureHarvest*(CQXFontDict const&, int const*, unsigned long)> NewFeatureHarvest{
        At("QXFeatureHarvestInterface", "NewFeatureHarvest")};
};

struct CQXCustomKern {
    static constexpr Maker<QXCustomKern*(unsigned short)> NewCustomKern{At("QXCustomKernInterface", "NewCustomKern")};
    static constexpr Maker<QXCustomKern*(CQOBSimpleStream const&)> NewFromStream{
        At("QXCustomKernInterface", "NewFromStream")};
};
}  // namespace QOB_T_MT
