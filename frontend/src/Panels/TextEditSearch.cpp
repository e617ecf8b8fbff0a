/*
 * Keeps the recent and the saved searches of a search field in two preferences, each a single text
 * with tabs between the entries. The constructor reads both lists into the field, and the
 * destructor writes them back. Reading and writing share one separator, so a change to it would
 * also change how texts stored earlier are split.
 */
#include "frontend/src/Panels/TextEditSearch.h"

#include <algorithm>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/foundation/Preferences.h"

namespace qelui::controls {
using RWT::foundation::CPreferences, RWT::foundation::Preference;

namespace {
constexpr char16_t kSeparator = u'\t';

std::vector<UTF16String> ReadTexts(Preference<UTF16String> const& preference) {
    UTF16String const text = CPreferences::GetOr(preference);
    qelcore::utility::Tokenizer tokens(text, UTF16String(1, kSeparator));
    std::vector<UTF16String> texts;
    for (UTF16String entry; !(entry = tokens.NextToken()).empty();) texts.push_back(entry);
    return texts;
}

// An empty entry, or one that holds the separator, would cost others when they are read again.
template <class Texts> void WriteTexts(Preference<UTF16String> const& preference, Texts const& texts) {
    UTF16String text;
    // Each entry is a copy, so the field keeps its own text when tabs are replaced.
    for (UTF16String entry : texts) {
        if (entry.empty()) continue;
        std::ranges::replace(entry, kSeparator, u' ');
        // A separator goes in only once something is there: "a", an empty entry and "b" give a,
        // tab, b.
        text += (text.empty() ? UTF16String() : UTF16String(1, kSeparator)) + entry;
    }
    // Whoever has searched for nothing has changed no setting that would have to travel.
    if (text != CPreferences::GetOr(preference)) CPreferences::GetInstance()->Set(preference, text);
}
}  // namespace

UI_TextEditSearch::UI_TextEditSearch() {
    constexpr int kMostCharacters = 100;
    SetMaximumCharacters(kMostCharacters);
    ReadSearchFromPref();
    SetGhostText(qelcore::ZString("$$$/RWT/Frontend/TextEditSearch_BackText=Search"));
}

// The lists of the base class are still there, as it is destroyed only after this body.
UI_TextEditSearch::~UI_TextEditSearch() { WriteSearchToPref(); }

void UI_TextEditSearch::ReadSearchFromPref() {
    SetRecentSearches(ReadTexts(RWT::foundation::sPrefPresetSearchHistory));
    auto const saved = ReadTexts(RWT::foundation::sPrefPresetSearchSaved);
    SetSavedSearches({saved.begin(), saved.end()});
}

void UI_TextEditSearch::WriteSearchToPref() const {
    WriteTexts(RWT::foundation::sPrefPresetSearchHistory, GetRecentSearches());
    WriteTexts(RWT::foundation::sPrefPresetSearchSaved, GetSavedSearches());
}

}  // namespace qelui::controls
