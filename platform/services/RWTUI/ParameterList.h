#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"

namespace RWTUI {

// A control for each setting that a preset can have, one below the other. It decides nothing: it shows what the engine
// offers and tells what the user does. Controls stay while their setting is offered, and the keyboard stays with them.
class ParameterList {
public:
    using Changes = std::vector<std::pair<UTF8String, UTF8String>>;  // ids and their new values

    ParameterList(qelui::controls::UI_ScrollView& view, std::function<void(Changes const&)> changed);
    ParameterList(ParameterList const&) = delete;
    ParameterList& operator=(ParameterList const&) = delete;

    // With a source, "As Source" tells what that is. It may be empty, and so may `footage`.
    void Show(EncoderHost::IPresetRef preset, BE::IMediaInfoRef source,
              Ref<EncoderHost::FootageOverrideSettings> footage);
    // To the width of the view.
    void Layout();

private:
    // What the user sees of a setting.
    struct Entry {
        std::string id;
        UTF16String name;
        // Of a single one there is nothing to choose: it is a text. None: a number is typed, or it is a heading.
        std::vector<std::pair<UTF8String, UTF16String>> values;
        std::size_t chosen = 0;
        double number = 0, least = 0, most = 0;
        UTF16String absent;  // what 0 means
    };
    struct Row {
        Entry entry;
        Ptr<qelui::controls::UI_StaticText> name;
        Ptr<qelui::controls::UI_ControlView> control;  // null for a heading
    };

    std::vector<Entry> MakeEntries() const;
    Entry MakeEntry(EncoderHost::Parameter const& parameter) const;
    Entry MakeSizeEntry(EncoderHost::Parameter const& width, EncoderHost::Parameter const& height) const;
    UTF16String DescribeAbsent(EncoderHost::Parameter const& parameter) const;

    void ShowEntry(Entry const& entry);
    template <class Control> Control& GetControl(Row& row);
    void Remove(Row const& row);
    void Changed(std::string const& id);
    Changes ChooseSize(UTF8String const& value);
    Changes TypeNumber(Entry const& entry, double number) const;

    qelui::controls::UI_ScrollView& mView;
    std::function<void(Changes const&)> const mChanged;

    EncoderHost::IPresetRef mPreset;
    BE::IMediaInfoRef mSource;
    Ref<EncoderHost::FootageOverrideSettings> mFootage;
    bool mTypesSize = false;  // the user wants to type it, though it is one of the usual ones
    std::map<std::string, Row> mRows;
    std::vector<std::string> mOrder;
};

}  // namespace RWTUI
