/*
 * Builds the preferences dialog by adding its pages one after another and then opening the one
 * asked for. The audio hardware page appears only while the media layer uses its own audio engine,
 * and a second memory page only when an entry in the debug database asks for it. The general page
 * is also kept as a member, so that callers can reach it.
 */
#include "frontend/src/Preferences/PreferenceDialog.h"

#include "frontend/src/Preferences/AppearancePreferencePage.h"
#include "frontend/src/Preferences/AudioHardwarePreferencePage.h"
#include "frontend/src/Preferences/MediaPreferencePage.h"
#include "frontend/src/Preferences/MemoryPreferencePage.h"
#include "frontend/src/Preferences/MetadataPreferencePage.h"
#include "frontend/src/Preferences/SyncPreferencesPage.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/media/ML/AudioSupport.h"

namespace RWT::Frontend {
using qelcore::ZString;

PreferenceDialog::PreferenceDialog(unsigned page, UI_Node* owner)
    : UI_PagedDialog(ZString("$$$/RWT/Preferences/PreferencesHeader=Preferences"), owner),
      mGeneralPage(new GeneralPreferencePage(kPage_General)) {
    AddPage(mGeneralPage);
    AddPage(new AppearancePreferencePage(kPage_Appearance));
    if (ML::AudioSupport::GetUseQELAudioDeviceEngine()) AddPage(new AudioHardwarePreferencePage(kPage_AudioHardware));
    AddPage(new MediaPreferencePage(kPage_Media));
    AddPage(new MetadataPreferencePage(kPage_Metadata));
    AddPage(new MemoryPreferencePage(kPage_Memory, ZString("$$$/RWT/Frontend/Preferences/MemoryPageTitle=Memory"),
                                     MemoryPreferencePage::kSharedMemoryPane));
    // Both memory pages carry the number kPage_Memory and differ in the pane they show. Without
    // the entry this one stays away.
    if (qelcore::debug::DebugDatabase::GetEntryAs<bool>("ShowTethrixOneMemoryPanes", false))
        AddPage(new MemoryPreferencePage(kPage_Memory,
                                         ZString("$$$/RWT/Frontend/Preferences/MemoryDetailsPageTitle=Memory Details"),
                                         MemoryPreferencePage::kSharedMemoryDetailsPane));
    AddPage(new SyncPreferencesPage(kPage_SyncSettings));
    // Comes last, when the pages are there to choose from.
    SetActivePage(page);
}

}  // namespace RWT::Frontend
