/*
 * Keeps the toolkit's parsed images and draws them by number. ParseSVG stores a document in
 * mDocuments under a new id and returns a handle with that id; the handle's sizes and destructor
 * go back through the one handler to find or remove the document. Render looks the document up,
 * sets the custom rules for this drawing and draws.
 */
#include "svgrdx/SVGRDXHandler.h"

namespace svgrdx {

boost::scoped_ptr<RDXSVGHandler> RDXSVGHandler::S_instanceP;

RDXSVGHandler* RDXSVGHandler::Create(bool startHost) {
    // `startHost` counts only in the first call. After Terminate the same instance comes back,
    // without a parser.
    if (!S_instanceP) S_instanceP.reset(new RDXSVGHandler(startHost));
    return S_instanceP.get();
}

void RDXSVGHandler::Terminate() {
    if (S_instanceP) S_instanceP->TerminateParser();
}

RDXSVGHandler::~RDXSVGHandler() { TerminateParser(); }

void RDXSVGHandler::TerminateParser() {
    // The documents hold graphics, so they go before the parser, whose end disconnects from the
    // graphics stack.
    mDocuments.clear();
    mNextDocumentId = 0;
    mParser.reset();
}

Ptr<qelui::svg::ISVGDocument> RDXSVGHandler::ParseSVG(std::string const& text) {
    if (!mParser) return {};
    unsigned const id = mNextDocumentId++;
    // An unreadable text still takes an id and gets a handle; its entry is null, so GetDocument
    // answers as for an unknown id.
    mDocuments[id].reset(mParser->ParseSVG(text.c_str(), false));
    return new RDXSVGDocument(id);
}

Ptr<qelui::svg::ICSSData> RDXSVGHandler::ParseCSS(std::string const& text) {
    return new RDXSVGData(StyleSheet::CssDocument::parseP(text));
}

void RDXSVGHandler::Render(qelui::sketchling::Sketchling* sketchling, Ptr<qelui::svg::ISVGDocument> document,
                           Ptr<qelui::svg::ICSSData> css, int width, int height) {
    auto const* const handle = dynamic_cast<RDXSVGDocument const*>(document.get());
    auto* const image = handle ? GetDocument(handle->GetDocumentId()) : nullptr;
    if (!image || !mParser) return;
    // The document outlives a single drawing, so the custom sheet of the last one must go before
    // new rules come in.
    image->ClearCustomCSS();
    if (auto const* const data = dynamic_cast<RDXSVGData const*>(css.get())) image->AddCustomCSS(data->GetCss());
    image->Render(sketchling, width, height);
}

SVGDocument* RDXSVGHandler::GetDocument(unsigned id) const {
    auto const found = mDocuments.find(id);
    return found == mDocuments.end() ? nullptr : found->second.get();
}

void RDXSVGHandler::RemoveDocument(unsigned id) { mDocuments.erase(id); }

RDXSVGDocument::~RDXSVGDocument() {
    // The handle may outlive the handler's documents; erasing an id that is already gone does
    // nothing.
    if (auto* const handler = RDXSVGHandler::Get()) handler->RemoveDocument(mDocumentId);
}

float RDXSVGDocument::GetWidth() const {
    auto* const handler = RDXSVGHandler::Get();
    auto const* const document = handler ? handler->GetDocument(mDocumentId) : nullptr;
    return document ? static_cast<float>(document->getWidth()) : 0;
}

float RDXSVGDocument::GetHeight() const {
    auto* const handler = RDXSVGHandler::Get();
    auto const* const document = handler ? handler->GetDocument(mDocumentId) : nullptr;
    return document ? static_cast<float>(document->getHeight()) : 0;
}

}  // namespace svgrdx
