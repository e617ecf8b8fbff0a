/*
 * Makes the objects that colour a drawing: colour spaces, paints, functions and dictionaries. A
 * constant paint reads its colour space once, to turn the given values into three stored ones,
 * while gradient paints and functions keep no more than their kind. Lists and dictionaries hold
 * counted references to what is put in them.
 */
#include <algorithm>

#include "platform/graphics/RDX/Procs.h"
#include "platform/graphics/RDX/Scene.h"

namespace QOB_T_MT {
namespace {
void ProvideFunctions() {
    Provide(Function::NewInterpFunction, [](RDXFunction*& made, auto...) { made = new RDXFunction; });
    Provide(Function::NewStitchFunction, [](RDXFunction*& made, auto...) { made = new RDXFunction; });
    // Held in a Kept while the first entry is added, so the list is released if that throws.
    Provide(Function::NewFunctionList, [](RDXFunctionList*& made, RDXFunction* first) {
        Kept<RDXFunctionList> list(new RDXFunctionList, false);
        if (first) list->functions.emplace_back(first);
        made = list.detach();
    });
    Provide(Function::AddFunction,
            [](RDXFunctionList& list, RDXFunction& function) { list.functions.emplace_back(&function); });
}

void ProvideDictionaries() {
    Provide(Dictionary::NewDictionary, [](ZUVDictionary*& made) { made = new ZUVDictionary; });
    Provide(Dictionary::Set, [](ZUVDictionary& dictionary, QOBStringAtom& key, QOBStringAtom* value, int, int) {
        dictionary.values[&key] = value;
    });
    Provide(Dictionary::Get, [](ZUVDictionary& dictionary, QOBStringAtom& key, QOBStringAtom*& value) {
        // A key that is missing and a key stored with a null value look the same to the caller.
        auto const found = dictionary.values.find(&key);
        value = found == dictionary.values.end() ? nullptr : found->second.get();
    });
}
}  // namespace

void ProvidePaints() {
    Provide(ColorSpace::NewBaseColorSpace,
            [](RDXColorSpace*& made, RDXColorSpaceFamily family, auto...) { made = new RDXColorSpace(family); });
    Provide(Paint::NewConstantServer, [](RDXPaint*& made, RDXColorSpace& colorSpace, float const* values) {
        // Tested before the paint is allocated, so a refused call leaves nothing behind.
        if (!values) throw std::invalid_argument("a constant paint without its values");
        auto* const paint = new RDXPaint(RDXPaintType::kConstant);
        // Both families end up with three values: gray 0.5 is stored as 0.5, 0.5, 0.5, so readers
        // need not know the family.
        if (colorSpace.family == RDXColorSpaceFamily::kRGB)
            std::copy_n(values, 3, paint->values.begin());
        else
            paint->values.fill(values[0]);
        made = paint;
    });
    Provide(Paint::NewAxialShadingServer, [](RDXPaint*& made, auto...) { made = new RDXPaint(RDXPaintType::kAxial); });
    Provide(Paint::NewRadialShadingServer,
            [](RDXPaint*& made, auto...) { made = new RDXPaint(RDXPaintType::kRadial); });
    Provide(Paint::GetType, [](RDXPaint* paint) { return paint ? paint->type : RDXPaintType::kNone; });
    // Points into the paint, so it is good only as long as the paint lives. A gradient gives three
    // zeros.
    Provide(Paint::GetConstantColorValues, [](RDXPaint& paint) -> float const* { return paint.values.data(); });
    ProvideFunctions();
    ProvideDictionaries();
}
}  // namespace QOB_T_MT
