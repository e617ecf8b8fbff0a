// Which descriptions leave with a film: templates that the user makes and changes.
#include <gmock/gmock.h>

#include <algorithm>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "tests/support/TestFolders.h"

using namespace qelui::controls;
using qelcore::utility::UTF16to8;
using qelui::testhelp::Answers;
using qelui::testhelp::User;

// The templates are made one after another in the same folder, and later steps rely on the files
// that earlier ones left, so their order matters.
TEST(MetadataTemplates, KeepWhatIsTicked) {
    auto const kept = [](UTF16String const& path) {
        std::string const packet = support::ReadFile(UTF16to8(path));
        auto const texts = EncoderHost::GetMetadataTexts({packet.data(), packet.size()});
        std::string found;
        for (UTF16String const& text : {texts.title, texts.artist, texts.copyright, texts.comment})
            found += text.empty() ? '-' : 'x';
        return found;
    };
    // An empty path makes a new template, any other path changes that file. The answer has to be
    // set up before the dialog call, which comes back only after OK. The click toggles the box, so
    // on a new template, where all boxes start ticked, it takes that text out.
    auto const edit = [](UTF16String const& path, char16_t const* name, char const* checkbox) {
        Answers answers;
        answers.Dialog([=](UI_Dialog& dialog) {
            User::Type(*dialog.GetNodeForID("UI_TextEdit_Name"), name);
            User::Click(*dialog.GetNodeForID(checkbox));
            User::Click(*dialog.GetNodeForID("UI_TextButton_OK"));
        });
        UTF16String saved;
        EXPECT_EQ(RWTUI::Dialogs::DisplayMetadataTemplateExportDialog(nullptr, true, path, saved), 1);
        return saved;
    };
    Dir const folder = RWT::foundation::AppUtils::GetXMPTemplateFolderDir(true);
    UTF16String const made = edit({}, u"For/Anna", "UI_Checkbox_Comment");
    EXPECT_EQ(made, folder.FullPath() + u"/For-Anna.xmp");
    EXPECT_EQ(kept(made), "xxx-");
    // The comment was left out before and the dialog starts from what the file holds, so unticking
    // the title turns "xxx-" into "-xx-".
    UTF16String const renamed = edit(made, u"Anna", "UI_Checkbox_Title");
    EXPECT_EQ(kept(renamed), "-xx-");
    // Renaming must not leave the old file behind. This compares the whole folder, so the test
    // needs it to be empty at the start.
    EXPECT_EQ(folder.Files(), std::vector{File(renamed)});
    // The name is taken, so the new file gets a number and the first one stays as it was.
    EXPECT_EQ(edit({}, u"Anna", "UI_Checkbox_Artist"), folder.FullPath() + u"/Anna_1.xmp");
    EXPECT_EQ(kept(renamed), "-xx-") << "another one of the same name";

    // Whoever describes a film sees which texts it will not carry.
    Answers answers;
    answers.Dialog([](UI_Dialog& dialog) {
        EXPECT_TRUE(dialog.GetNodeForID("UI_TextEdit_Title")->UI_IsDisabled());
        EXPECT_FALSE(dialog.GetNodeForID("UI_TextEdit_Artist")->UI_IsDisabled());
        User::Pick(*dialog.GetTypedControlForID<UI_Popup>("UI_Popup_Template"), 0);
        EXPECT_FALSE(dialog.GetNodeForID("UI_TextEdit_Title")->UI_IsDisabled());
        User::Click(*dialog.GetNodeForID("UI_TextButton_Cancel"));
    });
    MF::BinaryData packet;
    RWTBatch::MetadataSettings settings;
    settings.exportTemplate = renamed;
    RWTUI::Dialogs::DisplayMetadataDialog(nullptr, packet, settings, 0);
    // The checks above run inside the answer. Without this count, a dialog that did not open would
    // pass.
    EXPECT_EQ(answers.Seen().size(), 1u);
}

// What the format cannot hold is not offered, and counts again when the format changes.
TEST(OutputMetadata, IsEmbeddedWhereTheFormatHasAPlaceForIt) {
    struct {
        char16_t const* extension;
        bool canEmbed, needsSidecar;
    } const cases[] = {{u".mp4", true, false}, {u".webm", true, true}, {u".mxf", false, true}};
    for (auto const& [extension, canEmbed, needsSidecar] : cases) {
        auto const formats = EncoderHost::GetExporters();
        auto const format =
            std::ranges::find(formats, extension, [](auto const& format) { return u"." + format->GetFileExtension(); });
        // Stops here if no exporter has the extension, since the format is dereferenced below.
        ASSERT_NE(format, formats.end());
        Answers answers;
        answers.Dialog([&](UI_Dialog& dialog) {
            auto const* const embed = dialog.GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Embed");
            EXPECT_EQ(embed->IsChecked(), canEmbed);
            EXPECT_EQ(embed->UI_IsDisabled(), !canEmbed);
            EXPECT_EQ(dialog.GetNodeForID("UI_Checkbox_Sidecar")->UI_IsDisabled(), needsSidecar);
            User::Type(*dialog.GetNodeForID("UI_TextEdit_Title"), u"Holiday");
            User::Click(*dialog.GetNodeForID("UI_TextButton_OK"));
        });
        MF::BinaryData packet;
        RWTBatch::MetadataSettings settings;
        EXPECT_TRUE(RWTUI::Dialogs::EditOutputMetadata(nullptr, *format, {}, packet, settings));
        // This holds for .mxf too, although its box was shown unticked and disabled: OK must not
        // write that state back, or a later change to .mp4 would no longer embed.
        EXPECT_TRUE(settings.options & EncoderHost::kMetadata_Embed);
    }
}
