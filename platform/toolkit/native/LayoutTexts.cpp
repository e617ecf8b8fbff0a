/*
 * Puts a translator into the application that answers Qt's requests for texts from the localizer,
 * with a key built from the form's name and the letters and digits of the English text.
 */
#include "platform/toolkit/native/LayoutTexts.h"

#include <QCoreApplication>
#include <QTranslator>

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"

namespace qelui::native {
namespace {

class LayoutTranslator : public QTranslator {
public:
    using QTranslator::QTranslator;

    // The base class counts only what was loaded and would say true.
    bool isEmpty() const override { return false; }

    // "$$$/RWT/Layouts/<form>/<its letters and digits>=<text>"
    QString translate(char const* form, char const* text, char const*, int) const override {
        // "Save &As..." gives the key part "SaveAs". Bytes from 0x80 up are kept, so texts in
        // other scripts do not end with an empty key.
        std::string letters;
        for (char const* c = text; c && *c; ++c) {
            if (std::isalnum(static_cast<unsigned char>(*c)) || static_cast<unsigned char>(*c) >= 0x80) letters += *c;
        }
        if (letters.empty()) return {};
        std::string const english = text;
        QString const found =
            ToQt(qelcore::ZString("$$$/RWT/Layouts/" + std::string(form) + "/" + letters + "=" + english));
        // Without an answer Qt takes the text itself, also one that the localizer would read differently.
        return found == ToQt(qelcore::ZString("$$$/=" + english)) ? QString() : found;
    }
};

}  // namespace

void TranslateLayouts() { QCoreApplication::installTranslator(new LayoutTranslator(QCoreApplication::instance())); }

}  // namespace qelui::native
