// The text in which presets travel with a drag.
#include <gtest/gtest.h>

#include "frontend/src/Presets/PresetDragDropData.h"

using RWT::Frontend::PresetDragDropData;

TEST(PresetDrag, CarriesTheIdsAsText) {
    Guid const one = Guid::StringToGUID(u"C44F3CA8-7B5B-4995-A51D-A8D0E0064C08");
    Guid const two = Guid::StringToGUID(u"6A5F42A5-BF1F-45E7-AF04-ED4CA219A176");
    // The first id is in the list twice: AddPreset takes a duplicate too, and it must come back in
    // its place.
    std::vector<Guid> const dragged{one, two, one};
    PresetDragDropData out;
    EXPECT_EQ(out.SerializeOut(), u"");
    for (Guid const& preset : dragged) EXPECT_TRUE(out.AddPreset(preset));

    // The expected lists fit a reader that splits at single spaces and ends at the first empty
    // piece. Two spaces therefore lose the second id, a leading space loses everything, and the
    // two words of "no id" each become a default Guid.
    struct {
        UTF16String text;
        std::vector<Guid> presets;
    } const cases[] = {
        {out.SerializeOut(), dragged},
        {out.SerializeOut() + u" ", dragged},
        {one.AsString() + u"  " + two.AsString(), {one}},
        {u" " + one.AsString(), {}},
        {u"", {}},
        {u"no id", {Guid(), Guid()}},
    };
    for (auto const& [text, presets] : cases) {
        PresetDragDropData in;
        in.SerializeIn(text);
        EXPECT_EQ(in.GetPresetList(), presets) << qelcore::utility::UTF16to8(text);
    }
}
