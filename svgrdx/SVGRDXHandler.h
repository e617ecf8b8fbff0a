#pragma once

#include <boost/scoped_ptr.hpp>
#include <map>
#include <memory>
#include <string>

#include "platform/toolkit/qelui/svg/SVGHandler.h"
#include "svgrdx/SVGParser.h"
#include "svgrdx/StyleSheet.h"

namespace svgrdx {

// What the toolkit holds of an image: its number. The handler owns the document.
class RDXSVGDocument : public qelui::svg::ISVGDocument {
public:
    explicit RDXSVGDocument(unsigned id) : mDocumentId(id) {}
    ~RDXSVGDocument() override;

    // 0 when the text was no readable image, and after the handler's end.
    float GetWidth() const override;
    float GetHeight() const override;
    unsigned GetDocumentId() const { return mDocumentId; }

private:
    unsigned mDocumentId;
};

class RDXSVGData : public qelui::svg::ICSSData {
public:
    explicit RDXSVGData(StyleSheet::CssDocument* css) : mCss(css) {}
    StyleSheet::CssDocument const& GetCss() const { return *mCss; }

private:
    boost::scoped_ptr<StyleSheet::CssDocument> mCss;
};

// Draws the toolkit's icons. One for the process, from the first Create to the end of the process; after Terminate it
// parses and draws nothing any more.
class RDXSVGHandler : public qelui::svg::ISVGHandler {
public:
    // Throws std::runtime_error when the graphics stack cannot be reached. `startHost` starts one when none runs.
    static RDXSVGHandler* Create(bool startHost);
    static RDXSVGHandler* Get() { return S_instanceP.get(); }
    static void Terminate();
    ~RDXSVGHandler() override;

    Ptr<qelui::svg::ISVGDocument> ParseSVG(std::string const& text) override;
    Ptr<qelui::svg::ICSSData> ParseCSS(std::string const& text) override;
    void Render(qelui::sketchling::Sketchling* sketchling, Ptr<qelui::svg::ISVGDocument> document,
                Ptr<qelui::svg::ICSSData> css, int width, int height) override;

    void TerminateParser();
    SVGDocument* GetDocument(unsigned id) const;  // null: none
    void RemoveDocument(unsigned id);

private:
    explicit RDXSVGHandler(bool startHost) : mParser(std::make_unique<SVGParser>(startHost)) {}

    static boost::scoped_ptr<RDXSVGHandler> S_instanceP;

    std::map<unsigned, std::unique_ptr<SVGDocument>> mDocuments;  // null: the text could not be read
    unsigned mNextDocumentId = 0;
    std::unique_ptr<SVGParser> mParser;
};

}  // namespace svgrdx
