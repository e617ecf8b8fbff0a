/*
 * Wraps the procs of the font engine in counted handle classes, so that callers use typed methods
 * instead of table rows. A method turns its proc's name into a row number during compilation and
 * sends the handle and its arguments on through Ask, Answer, Get or Make. Objects such as
 * CQXType3FontInfo and CQXComponentFonts are filled first and then handed to the makers of
 * CQXFontDict, while CQXFontSet and CQXFallbackFontSet are searched for fonts. The reference
 * counts are kept by the engine, through QXBaseInterface.
 */
#pragma once

#include "sorvik/public/include/source/Interfaces.h"
#include "sorvik/public/include/source/QOBStringAtom.h"
#include "sorvik/public/include/source/RDXHandles.h"
#include "sorvik/public/include/source/ZUVBezierPath.h"

// Fonts, the sets that they are found in, and the encodings of their texts.
namespace QOB_T_MT {
// These stay incomplete here, so this header can only pass pointers and references to them and
// cannot copy them or look inside.
struct QOBDataStoreInterface;
struct QOBSizedDataStoreInterface;
struct QXCMap;
struct QXCSSFontDescription;
struct QXCSSFontDescriptions;
struct QXCSSFontProperties;
struct QXCSSPreferences;
struct QXComponentFonts;
struct QXEncoding;
struct QXFallbackFontSet;
struct QXFamily;
struct QXFauxMetrics;
struct QXFontDesc;
struct QXFontDict;
struct QXFontInstance;
struct QXFontSet;
struct QXFontValues;
struct QXRealizeFontParams;
struct QXSVGFontInfo;
struct QXSubstituteFontValues;
struct QXType3FontInfo;

// The enums name no values, so callers bring the numbers in by a cast. The distinct types keep a
// script from being passed where a technology is expected, and the fixed base makes each of them
// 32 bits wide.
enum class QXCapStyle : std::uint32_t {};
enum class QXCodePage : std::uint32_t {};
enum class QXEndian : std::uint32_t {};
enum class QXFontTechnology : std::uint32_t {};
enum class QXOriginatingOS : std::uint32_t {};
enum class QXScript : std::uint32_t {};
enum class QXSearchStrategy : std::uint32_t {};
enum class QXStreamLayoutType : std::uint32_t {};
enum class QXSyntheticStyle : std::uint32_t {};
enum class QXToPDFFlags : std::uint32_t {};
enum class QXUnicodeCharacterBoundaryFlags : std::uint32_t {};
enum class Zorvane_QXWritingDirection : std::uint32_t {};

// Two records that procs take field by field.
struct QXRasterWarningInfo {
    std::uintptr_t first = 0;
    std::uint32_t second = 0;
    std::uintptr_t third = 0;
};
// NewVersioned hands the three fields over as three separate arguments, so their order matters to
// the proc but the padding between them does not. A default record passes three zeros.
struct QXWarningInfo {
    std::uintptr_t first = 0;
    std::uint32_t second = 0;
    std::uintptr_t third = 0;
};

// The font engine counts its objects itself.
template <class T>
using FontHandle = Handle<T, InterfaceCounter<int, At("QXBaseInterface", "AddRef"), At("QXBaseInterface", "Release")>>;
using CQXCSSFontDescriptions = FontHandle<QXCSSFontDescriptions>;
using CQXCSSFontProperties = FontHandle<QXCSSFontProperties>;
using CQXFontInstance = FontHandle<QXFontInstance>;
using CQXSubstituteFontValues = FontHandle<QXSubstituteFontValues>;
// The makers of CQXFontDict name these classes in their signatures before the definitions follow,
// and a reference to an incomplete class is enough there.
class CQXCMap;
class CQXComponentFonts;
class CQXEncoding;
class CQXFontSet;
class CQXFontValues;
class CQXSVGFontInfo;
class CQXType3FontInfo;

// Other classes below use this too, because the procs for font values, component fonts, glyph
// infos and style sheet fonts sit in the same interface as those of the font itself.
consteval std::size_t Font(char const* method) { return At("QXFontDictInterface", method); }
consteval std::size_t FontSet(char const* method) { return At("QXFontSetInterface", method); }

// The number that an operation writes into its second place: mostly whether it found something.
template <class Object, class... Args>
std::uint32_t Answer(std::size_t proc, Object const& object, Args const&... args) {
    // Starting at zero means that a proc which leaves the place unwritten reads as "no". Methods
    // that return bool turn any other number into true, so 1 and 7 count the same there.
    std::uint32_t answer = 0;
    // The place for the answer goes right after the object and before the other arguments.
    // GetVendorID(id) thus arrives as object, answer, id.
    Ask(proc, object, &answer, args...);
    return answer;
}

// Some operations have a newer proc, which takes a warning record too. A registry without it gets the older call. Any
// other error of the newer one gives nothing.
template <class T, class Newer, class Older> T* NewerOrOlder(std::size_t olderProc, Newer newer, Older older) {
    // The older interface serves as the test for both: if its table is missing, neither proc is
    // called and the result is null. The name comes from the row of the older proc.
    if (!LoadInterface(FirstRow(kProcNames[olderProc].interfaceName))) return nullptr;
    try {
        return newer();
    } catch (CQOBError const& error) {
        // Only a CQOBError is caught, so std::bad_alloc passes through to the caller. An error of
        // "QOB" with id 0, as QOBThrowMissingInterfaceError makes it, leads on to the older call;
        // one with another component or id ends here with null.
        if (!error.Matches("QOB", 0)) return nullptr;
    }
    // Called outside the try block, so an error of the older proc reaches the caller instead of
    // turning into null.
    return older();
}

// A handle to a font. The static makers give back bare pointers, which the caller has to put into
// a handle; CQXFontSet::FindFont does this for such a result with true as the second argument.
class CQXFontDict : public FontHandle<QXFontDict> {
public:
    using Handle::Handle;

    // CQXFontSet and CQXFontValues are still incomplete at this point, so the parameters are their
    // common base FontHandle, to which objects of both classes bind.
    static QXFontDict* NewStreamFont(TQOBRetroContainer<QOBDataStoreInterface> const& data,
                                     FontHandle<QXFontSet> const& set, FontHandle<QXFontValues> const& values,
                                     unsigned long a, unsigned long* b, QXWarningInfo const& warning) {
        // The newer row comes first and the older one second. The warning leads the argument list
        // here, but its fields reach the newer proc last, after b.
        return NewVersioned<At("QXFontDictInterfaceV2", "NewFont"), Font("NewFont")>(warning, data, set, values, a, b);
    }
    static QXFontDict* NewSizedStreamFont(TQOBRetroContainer<QOBSizedDataStoreInterface> const& data,
                                          FontHandle<QXFontSet> const& set, FontHandle<QXFontValues> const& values,
                                          unsigned long a, unsigned long* b,
                                          TQOBRetroContainer<QOBSizedDataStoreInterface> const& more,
                                          QXWarningInfo const& warning) {
        // The second data store follows b and comes before the warning fields. The older proc gets
        // the same list without those fields.
        return NewVersioned<At("QXFontDictInterfaceV2", "NewSizedStreamFont"), Font("NewSizedStreamFont")>(
            warning, data, set, values, a, b, more);
    }
    static QXFontDict* NewFauxFont(QXFontDesc const& description, QXFauxMetrics const& metrics,
                                   FontHandle<QXFontSet> const& set, FontHandle<QXFontValues> const& values) {
        // Description and metrics go by address and must be valid during the call. This maker has
        // a single proc, so there is no fallback to an older one.
        return Make<QXFontDict>(Font("NewFauxFont"), &description, &metrics, set, values);
    }
    // These makers are constant objects instead of functions: each ties a signature to a row that
    // is settled during compilation. The signature fixes the types and the order of what the proc
    // receives.
    static constexpr Maker<QXFontDict*(CQXFontDict const&, QXSyntheticStyle, QXCapStyle, float, float,
                                       CQXFontValues const&)>
        NewSyntheticFont{Font("NewSyntheticFont")};
    static constexpr Maker<QXFontDict*(CQXCMap const&, CQXComponentFonts const&, CQXEncoding const&,
                                       CQXFontValues const&)>
        NewCompositeFont{Font("NewCompositeFont")};
    static constexpr Maker<QXFontDict*(CQXType3FontInfo const&, CQXFontValues const&)> NewType3Font{
        Font("NewType3Font")};
    static constexpr Maker<QXFontDict*(CQXSVGFontInfo const&, CQXFontValues const&)> NewSVGFont{Font("NewSVGFont")};
    static constexpr Maker<QXFontDict*(CQXFontDict const&, CQXFontValues const&)> NewCopiedFont{Font("NewCopiedFont")};
    // The parameters for realizing are a bare pointer, unlike the handles before them, so nothing
    // here holds on to them or checks them for null.
    static constexpr Maker<QXFontDict*(CQXFontDict const&, CQXSubstituteFontValues const&, CQXFontSet const&,
                                       QXRealizeFontParams const*)>
        NewSubstituteFont{Font("NewSubstituteFont")};

    // Names are written into the buffer, and their length into its place. False: the font has none.
    bool GetFamilyName(unsigned short* name, unsigned long& length, bool flag) const {
        // No separate size of the buffer is passed. The proc gets the address of length, so it can
        // see the value from before the call, and callers should set it first.
        return Answer(Font("GetFamilyName"), *this, name, &length, flag);
    }
    bool GetStyleName(unsigned short* name, unsigned long& length, bool flag) const {
        return Answer(Font("GetStyleName"), *this, name, &length, flag);
    }
    bool GetFullName(unsigned short* name, unsigned long& length, bool flag) const {
        return Answer(Font("GetFullName"), *this, name, &length, flag);
    }
    bool GetWinMenuName(unsigned short* name, unsigned long& length) const {
        return Answer(Font("GetWinMenuName"), *this, name, &length);
    }
    bool GetPlatformMenuName(unsigned short* name, unsigned long& length, QXOriginatingOS system,
                             QXScript script) const {
        // System and script follow the length here, in the place where the other name methods have
        // their flag or nothing.
        return Answer(Font("GetPlatformMenuName"), *this, name, &length, system, script);
    }
    bool GetVersionString(unsigned short* text, unsigned long& length) const {
        return Answer(Font("GetVersionString"), *this, text, &length);
    }
    // Neither a size nor a length goes with this buffer, so the caller alone must see to it that
    // it is large enough.
    bool GetVendorID(char* id) const { return Answer(Font("GetVendorID"), *this, id); }
    bool GetNthInstalledMMInstanceName(unsigned long index, unsigned short* name, unsigned long& length) const {
        return Answer(Font("GetNthInstalledMMInstanceName"), *this, index, name, &length);
    }

    void StreamForPDF(CQOBSimpleStream const& stream, QXToPDFFlags flags, int const* glyphs, unsigned long glyphCount,
                      char const* text, float const* values, unsigned long valueCount) const {
        // Ask is used directly because this proc has no place for an answer. Each count describes
        // the array just before it: glyphCount the glyphs, valueCount the values.
        Ask(Font("StreamForPDF"), *this, stream, flags, glyphs, glyphCount, text, values, valueCount);
    }
    void StreamForPDF(CQOBPositionableStream const& stream, QXEndian endian, unsigned char const* bytes, int const* a,
                      unsigned long countOfA, int const* b, unsigned long countOfB) const {
        // Despite the shared method name this is another proc, StreamOTForPDF. The overload is
        // chosen by the arguments, among them a positionable stream and an endian instead of
        // flags.
        Ask(Font("StreamOTForPDF"), *this, stream, endian, bytes, a, countOfA, b, countOfB);
    }
    void StreamOptimizedTTForPDF(CQOBSimpleStream const& stream, QXToPDFFlags flags, int const* glyphs,
                                 unsigned long count, char const* text) const {
        Ask(Font("StreamOptimizedTTForPDF"), *this, stream, flags, glyphs, count, text);
    }
    void StreamForLayout(CQOBPositionableStream const& stream, QXStreamLayoutType type,
                         unsigned short const* characters, unsigned long count) const {
        Ask(Font("StreamForLayout"), *this, stream, type, characters, count);
    }
    void WrapPlainCFFinOT(CQOBPositionableStream const& stream, void* data, int (*callback)(void*, unsigned int*, int*),
                          short a, short b, short c, short d, short e) const {
        // The data pointer goes before the callback that receives it. The callback is a plain
        // function pointer, so a lambda with captures does not fit and its state has to travel
        // through data.
        Ask(Font("WrapPlainCFFinOT"), *this, stream, data, callback, a, b, c, d, e);
    }
    CQXFontDict ConvertToType3(int const* glyphs, unsigned long count, SVKRealCoordRect const* boxes,
                               SVKCoordMatrix const* matrices) const {
        // The place for the new font goes right after the object, ahead of the glyphs. It starts
        // as null, so a proc that writes nothing yields an empty handle.
        QXFontDict* font = nullptr;
        Ask(Font("ConvertToType3"), *this, &font, glyphs, count, boxes, matrices);
        return font;
    }

    // Of fonts that are made of others, and for animations. They pass on what they are given.
    template <class... Args> bool GetCompositeBuilder(Args const&... args) const {
        // No signature converts the arguments of these templates, so the types used at the call
        // are the types passed on. Callers have to write them exactly, for example 0ul where an
        // unsigned long is meant.
        return Answer(Font("GetCompositeBuilder"), *this, args...);
    }
    // Here the answer is a number and is returned unchanged, where the bool methods would reduce a
    // version 3 to true.
    template <class... Args> std::uint32_t GetCompositeMajorVersion(Args const&... args) const {
        return Answer(Font("GetCompositeMajorVersion"), *this, args...);
    }
    template <class... Args> std::uint32_t GetCompositeMinorVersion(Args const&... args) const {
        return Answer(Font("GetCompositeMinorVersion"), *this, args...);
    }
    template <class... Args> std::uint32_t GetCompositeNumComponents(Args const&... args) const {
        return Answer(Font("GetCompositeNumComponents"), *this, args...);
    }
    template <class... Args> std::uint32_t GetNthCompositeComponentType(Args const&... args) const {
        return Answer(Font("GetNthCompositeComponentType"), *this, args...);
    }
    template <class... Args> bool GetNthCompositeComponentName(Args const&... args) const {
        return Answer(Font("GetNthCompositeComponentName"), *this, args...);
    }
    template <class... Args> bool GetNthCompositeComponentVersion(Args const&... args) const {
        return Answer(Font("GetNthCompositeComponentVersion"), *this, args...);
    }
    template <class... Args> bool GetAnimationFontDesc(Args const&... args) const {
        return Answer(Font("GetAnimationFontDesc"), *this, args...);
    }
    template <class... Args> void StreamForAnimation(CQOBSimpleStream const& stream, Args const&... args) const {
        Ask(Font("StreamForAnimation"), *this, stream, args...);
    }
    // A call with the stream alone prefers this overload over the template. The call inside has
    // six more arguments and so can only reach the template, which keeps it from calling itself.
    void StreamForAnimation(CQOBSimpleStream const& stream) const {
        StreamForAnimation(stream, 2ul, 0ul, 0ul, 0ul, 0ul, 0ul);
    }

private:
    template <std::size_t newer, std::size_t older, class... Args>
    static QXFontDict* NewVersioned(QXWarningInfo const& warning, Args const&... args) {
        // Both lambdas capture by reference, which holds because NewerOrOlder runs them before it
        // returns. On the older path the warning record is dropped, so the caller learns nothing
        // through it.
        return NewerOrOlder<QXFontDict>(
            older, [&] { return Make<QXFontDict>(newer, args..., warning.first, warning.second, warning.third); },
            [&] { return Make<QXFontDict>(older, args...); });
    }
};

class CQXCMap : public FontHandle<QXCMap> {
public:
    using Handle::Handle;
    // This takes the finished CQXFontSet next to the data, and gives back a bare pointer like the
    // makers of fonts.
    static constexpr Maker<QXCMap*(TQOBRetroContainer<QOBDataStoreInterface> const&, CQXFontSet const&)> NewCMap{
        At("QXCMapInterface", "NewCMap")};
};

class CQXEncoding : public FontHandle<QXEncoding> {
public:
    using Handle::Handle;
    static constexpr Maker<QXEncoding*(int)> NewFromPreDefEncoding{At("QXEncodingInterface", "NewFromPreDefEncoding")};
    static constexpr Maker<QXEncoding*(QXCMap const*)> NewFromQXCMap{At("QXEncodingInterface", "NewFromQXCMap")};
    // No count goes with the array of names, so its length is a matter between the caller and the
    // proc.
    static constexpr Maker<QXEncoding*(char const* const*, bool)> NewFromGlyphNames{
        At("QXEncodingInterface", "NewFromGlyphNames")};
    // The parameter is a QXCodePage and not an int, so a code page cannot slip unnoticed into
    // NewFromPreDefEncoding, which takes a plain int.
    static constexpr Maker<QXEncoding*(QXCodePage)> NewFromCodePage{At("QXEncodingInterface", "NewFromCodePage")};
    static constexpr Maker<QXEncoding*(int, int, int, int)> NewFromcmap{At("QXEncodingInterface", "NewFromcmap")};
    static constexpr Maker<QXEncoding*(QXCMap const*, unsigned, char const* const*, unsigned, int, int, int, int,
                                       unsigned)>
        NewEncodingInstance{At("QXEncodingInterface", "NewEncodingInstance")};

    bool GetCharacterBoundaries(CQXFontDict const& font, unsigned char const* bytes, unsigned long count,
                                unsigned long* boundaries, unsigned long& boundaryCount,
                                QXUnicodeCharacterBoundaryFlags flags) const {
        // Count belongs to the bytes that are read, boundaryCount to the array that is written.
        // The latter goes by address, so the proc can change the caller's variable.
        return Answer(At("QXEncodingInterface", "GetCharacterBoundaries"), *this, font, bytes, count, boundaries,
                      &boundaryCount, flags);
    }
};

class CQXFontSet : public FontHandle<QXFontSet> {
public:
    using Handle::Handle;
    // Add picks the proc by the type of its argument: fonts go to AddFont with a flag, maps to
    // AddCMap without one. Remove exists for fonts only.
    void Add(CQXFontDict const& font, bool flag) const { Ask(FontSet("AddFont"), *this, font, flag); }
    void Add(CQXCMap const& map) const { Ask(FontSet("AddCMap"), *this, map); }
    void Remove(CQXFontDict const& font) const { Ask(FontSet("RemoveFont"), *this, font); }

    // The name of what was found replaces that in the atom.
    CQXFontDict FindFont(char const* name, CQOBStringAtom& found, float* values, unsigned long& count,
                         QXFontTechnology technology) const {
        // Font and atom start as null, so when nothing is written the result is an empty handle
        // and an atom without text.
        QXFontDict* font = nullptr;
        QOBStringAtom* atom = nullptr;
        Ask(FontSet("FindFontSimple"), *this, name, &font, &atom, values, &count, technology);
        // True takes over the reference that came with the atom, without adding another. The
        // assignment releases the atom that the caller's object held before, even when nothing was
        // found.
        found = CQOBStringAtom(atom, true);
        return {font, true};
    }
    CQXFontDict FindFont(char const* name, QXScript script, QXSearchStrategy const* strategies,
                         unsigned long strategyCount, QXFontTechnology const* technologies,
                         unsigned long technologyCount, QXSearchStrategy& used, CQOBStringAtom& found, float* values,
                         unsigned long& count) const {
        QOBStringAtom* atom = nullptr;
        // The script is the second parameter but goes last to the proc. The places for the used
        // strategy, the atom and the count are filled during this call, so found can only be set
        // afterwards.
        CQXFontDict font(Make<QXFontDict>(FontSet("FindFont"), *this, name, strategies, strategyCount, technologies,
                                          technologyCount, &used, &atom, values, &count, script),
                         true);
        found = CQOBStringAtom(atom, true);
        return font;
    }
    CQXFontDict FindFont(TQOBSharedBuffer<unsigned char> const& id) const {
        return {Make<QXFontDict>(FontSet("FindFontByID"), *this, id), true};
    }
    // The two animation searches are separate rows of the same interface, and neither falls back
    // to the other. Their arguments are passed on with the types the caller gives them.
    template <class... Args> CQXFontDict FindAnimationFont(Args const&... args) const {
        return {Get<QXFontDict*>(FontSet("FindAnimationFont"), *this, args...), true};
    }
    template <class... Args> CQXFontDict FindAnimationFontV2(Args const&... args) const {
        return {Get<QXFontDict*>(FontSet("FindAnimationFontV2"), *this, args...), true};
    }

    CQXCMap FindCMap(char const* name) const { return FindMap(FontSet("FindCMap"), name); }
    CQXCMap FindCMapFromFontName(char const* name) const { return FindMap(FontSet("FindCMapFromFontName"), name); }
    unsigned long GetNumAvailableCMaps(CQXFontDict const& font) const {
        return Get<unsigned long>(FontSet("GetNumAvailableCMaps"), *this, font);
    }
    // The index refers to the maps of this one font, so it belongs with the number that
    // GetNumAvailableCMaps gives for the same font and set.
    CQXCMap GetNthAvailableCMap(CQXFontDict const& font, unsigned long index) const {
        return {Get<QXCMap*>(FontSet("GetNthAvailableCMap"), *this, font, index), true};
    }
    CQXFontSet MemberTest(CQXFontDict const& font) const {
        return {Get<QXFontSet*>(FontSet("MemberTest"), *this, font), true};
    }

private:
    CQXCMap FindMap(std::size_t proc, char const* name) const {
        // Both searches for a map by name end here and differ only in the proc. The place for the
        // result precedes the name, while in FindFont it follows it.
        QXCMap* map = nullptr;
        Ask(proc, *this, &map, name);
        return {map, true};
    }
};

class CQXFamily : public FontHandle<QXFamily> {
public:
    using Handle::Handle;
    CQXFontDict GetNthFont(unsigned long index) const {
        // The proc gets the address of the index, which is this method's own copy, so a change to
        // it does not reach the caller. The handle is made from the pointer alone, without the
        // true that the searches of CQXFontSet add.
        return Get<QXFontDict*>(At("QXFamilyInterface", "GetNthFont"), *this, &index);
    }
    CQXFontDict operator[](unsigned long index) const { return GetNthFont(index); }
};

// What fonts are made from.
class CQXFontValues : public FontHandle<QXFontValues> {
public:
    using Handle::Handle;
    // Const covers the handle and not the values behind it, which this call changes. Other handles
    // to the same object see the new properties.
    void SetCSSFontProperties(CQXCSSFontProperties const& properties) const {
        Ask(Font("FontValuesSetCSSFontProperties"), *this, properties);
    }
};

class CQXComponentFonts : public FontHandle<QXComponentFonts> {
public:
    using Handle::Handle;
    // Components are added one call at a time, each with its own matrix and encoding. The
    // collected object then goes to CQXFontDict::NewCompositeFont.
    void AddComponent(CQXFontDict const& font, SVKCoordMatrix const& matrix, CQXEncoding const& encoding) const {
        Ask(Font("ComponentFontsAdd"), *this, font, matrix, encoding);
    }
};

class CQXType3FontInfo : public FontHandle<QXType3FontInfo> {
public:
    using Handle::Handle;
    // Glyphs are added here before the object is handed to CQXFontDict::NewType3Font. The number
    // is returned as the proc writes it, and 0 if it writes none.
    std::uint32_t AddGlyph(CQOBStringAtom const& name, float width, SVKRealCoordRect const& box,
                           CRDXDisplayList const& drawing, bool flag) const {
        return Answer(Font("Type3FontInfoAddGlyph"), *this, name, width, box, drawing, flag);
    }
    void GetNthGlyphInfo(unsigned long index, CQOBStringAtom& name, float& width, SVKRealCoordRect& box,
                         CRDXDisplayList& drawing, unsigned& flags) const {
        QOBStringAtom* atom = nullptr;
        RDXDisplayList* list = nullptr;
        Ask(Font("Type3FontInfoGetNthGlyphInfo"), *this, index, &atom, &width, &box, &list, &flags);
        // Without adopt the new atom object adds a reference of its own, so the one behind the
        // pointer stays with its owner. The caller's earlier name is released by the assignment.
        name = CQOBStringAtom(atom);
        drawing = CRDXDisplayList(list);
    }
};

class CQXSVGFontInfo : public FontHandle<QXSVGFontInfo> {
public:
    using Handle::Handle;
    std::uint32_t AddGlyph(CQOBStringAtom const& name, CZUVBezierPath const& path, float a, float b, float c, float d,
                           unsigned short const* characters, unsigned long count,
                           Zorvane_QXWritingDirection direction) const {
        // The path is taken apart into its count, points and types, so these three must come from
        // the same path. They precede the four floats, and the characters follow with their count.
        return Answer(Font("SVGFontInfoAddGlyph"), *this, name, path.Count(), path.Points(), path.Types(), a, b, c, d,
                      characters, count, direction);
    }
};

// Fonts for pages, chosen by the properties of their style sheets.
class CQXCSSPreferences : public FontHandle<QXCSSPreferences> {
public:
    using Handle::Handle;
    // The preferences are filled through this call and then passed to one of the NewCSS makers of
    // CQXFallbackFontSet.
    void AddLastDitchFont(CQXFontDict const& font) const { Ask(Font("CSSPreferencesAddLastDitchFont"), *this, font); }
};

class CQXCSSFontDescription : public FontHandle<QXCSSFontDescription> {
public:
    using Handle::Handle;
    void AddFont(CQXFontDict const& font) const { Ask(Font("CSSFontDescriptionAddFont"), *this, font); }
};

class CQXFallbackFontSet : public FontHandle<QXFallbackFontSet> {
public:
    using Handle::Handle;
    static QXFallbackFontSet* NewCSS(CQXCSSFontProperties const& properties, CQXCSSFontDescriptions const& descriptions,
                                     CQXFontSet const& set, CQXCSSPreferences const& preferences) {
        // The proc whose name has no underscore takes the descriptions; the overload below leaves
        // them out and uses the name that ends in one. Mixing up the two names would shift the
        // arguments by one place.
        return Make<QXFallbackFontSet>(Font("FallbackFontSetNewCSS"), properties, descriptions, set, preferences);
    }
    static QXFallbackFontSet* NewCSS(CQXCSSFontProperties const& properties, CQXFontSet const& set,
                                     CQXCSSPreferences const& preferences) {
        return Make<QXFallbackFontSet>(Font("FallbackFontSetNewCSS_"), properties, set, preferences);
    }

    // The font for the first characters, and how many they are.
    CQXFontDict GetNextFontPartition(unsigned short const* characters, unsigned long count, unsigned long& a,
                                     unsigned long& b) const {
        // This overload fills two numbers and the next one fills one, each through its own proc.
        // Both variables belong to the caller and are written by address.
        return Get<QXFontDict*>(Font("FallbackFontSetGetNextFontPartition"), *this, characters, count, &a, &b);
    }
    CQXFontDict GetNextFontPartition(unsigned short const* characters, unsigned long count, unsigned long& a) const {
        return Get<QXFontDict*>(Font("FallbackFontSetGetNextFontPartition_"), *this, characters, count, &a);
    }
    // This search needs no characters, so its result depends on the set itself and not on a text.
    CQXFontDict FindFont() const { return Get<QXFontDict*>(Font("FallbackFontSetFindFont"), *this); }
};
}  // namespace QOB_T_MT
