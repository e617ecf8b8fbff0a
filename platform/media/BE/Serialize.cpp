/*
 * Turns objects into XML and back on top of pugixml. A value becomes an attribute; a nested
 * object, section or list element becomes a child node. Fill stores class id and version, then
 * lets the object write itself; MakeObject creates an instance from the stored id and hands it a
 * reader. Writers report their depth to a counter that is tested before a text or file is given
 * out, while loading measures the parsed tree before any object reads from it.
 */
#include "platform/media/BE/Serialize.h"

#include <charconv>
#include <cstring>
#include <string_view>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/media/BE/XMLDocument.h"

namespace BE {

namespace {

constexpr char const* kVersionName = "ObjectVersion";
constexpr char const* kClassName = "ClassID";

template <class Number> UTF8String NumberToText(Number value) {
    // to_chars ignores the locale and gives the shortest text that reads back as the same double,
    // at most 24 characters; an int64 takes at most 20, so the buffer is large enough.
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

template <class Number> bool TextToNumber(std::string_view text, Number& value) {
    Number number{};
    auto const [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be the number: "12a", " 12" and an empty text are refused, as is a
    // number out of range, and the caller's value stays untouched.
    if (error != std::errc() || end != text.data() + text.size()) return false;
    value = number;
    return true;
}

}  // namespace

char const* exSerializeableTypeMismatch::what() const noexcept { return "SerializeableTypeMismatch"; }

UTF8String ValueToText(std::int32_t value) { return NumberToText(value); }
UTF8String ValueToText(std::uint32_t value) { return NumberToText(value); }
UTF8String ValueToText(std::int64_t value) { return NumberToText(value); }
UTF8String ValueToText(double value) { return NumberToText(value); }
UTF8String ValueToText(bool value) { return value ? "true" : "false"; }
UTF8String ValueToText(UTF8String const& value) { return value; }
UTF8String ValueToText(UTF16String const& value) { return qelcore::utility::UTF16to8(value); }
UTF8String ValueToText(Guid const& value) { return value.AsUTF8(); }
UTF8String ValueToText(PixelAspectRatio value) {
    return NumberToText(value.numerator) + ":" + NumberToText(value.denominator);
}

bool TextToValue(char const* text, std::int32_t& value) { return TextToNumber(text, value); }
bool TextToValue(char const* text, std::uint32_t& value) { return TextToNumber(text, value); }
bool TextToValue(char const* text, std::int64_t& value) { return TextToNumber(text, value); }
bool TextToValue(char const* text, double& value) { return TextToNumber(text, value); }

bool TextToValue(char const* text, bool& value) {
    bool const isTrue = std::strcmp(text, "true") == 0;
    if (!isTrue && std::strcmp(text, "false") != 0) return false;
    value = isTrue;
    return true;
}

bool TextToValue(char const* text, UTF8String& value) {
    value = text;
    return true;
}

bool TextToValue(char const* text, UTF16String& value) {
    value = qelcore::utility::UTF8to16(text);
    return true;
}

bool TextToValue(char const* text, Guid& value) {
    auto const bytes = qelcore::utility::ParseGuid(text);
    if (bytes) value.data = *bytes;
    return bytes.has_value();
}

bool TextToValue(char const* text, PixelAspectRatio& value) {
    std::string_view const both = text;
    std::size_t const colon = both.find(':');
    PixelAspectRatio ratio;
    // Both halves must be readable before the value changes: "10:11" is split at position 2 into
    // 10 and 11, while "10" and "10:" fail.
    if (colon == both.npos || !TextToNumber(both.substr(0, colon), ratio.numerator) ||
        !TextToNumber(both.substr(colon + 1), ratio.denominator))
        return false;
    value = ratio;
    return true;
}

void DataWriter::SetVersion(unsigned version) { pugi::xml_node(mNode).append_attribute(kVersionName) = version; }

void DataWriter::WriteText(ImmutableString key, UTF8String const& text) {
    pugi::xml_node(mNode).append_attribute(key.AsString().c_str()) = text.c_str();
}

DataWriter DataWriter::AppendElement(ImmutableString className) {
    // The constructor of the handle raises the shared counter when this depth is a new maximum, so
    // even an element that stays empty counts.
    return {pugi::xml_node(mNode).append_child(className.AsString().c_str()).internal_object(), mDepth + 1, *mDeepest};
}

void DataWriter::WriteObject(ImmutableString key, Ref<ISerializeable> object) {
    if (object) AppendElement(key).Fill(*object);
}

void DataWriter::Fill(ISerializeable const& object) {
    pugi::xml_node(mNode).append_attribute(kClassName) = ValueToText(object.GetClassID()).c_str();
    SetVersion(object.GetVersion());
    object.SerializeOut(*this);
}

unsigned DataReader::GetVersion() const { return pugi::xml_node(mNode).attribute(kVersionName).as_uint(); }

char const* DataReader::FindText(ImmutableString key) const {
    // The search begins after the attribute found last and wraps round to the start, so keys read
    // in the order of writing are found at once and others are still found. It moves mNext in a
    // const method, which is why a handle must stay on one thread.
    pugi::xml_attribute next(mNext);
    pugi::xml_attribute const attribute = pugi::xml_node(mNode).attribute(key.AsString().c_str(), next);
    mNext = next.internal_object();
    return attribute ? attribute.value() : nullptr;
}

DataReader DataReader::OpenObject(ImmutableString key) const {
    return DataReader(pugi::xml_node(mNode).child(key.AsString().c_str()).internal_object());
}

DataReader DataReader::GetElement(unsigned number) const {
    // Starts from the first child for a lower number or when no place is kept, as after running
    // past the end. Otherwise it walks on: 3 after 2 takes one step, 1 after 3 starts over.
    if (!mElement || number < mElementNumber) {
        mElement = pugi::xml_node(mNode).first_child().internal_object();
        mElementNumber = 0;
    }
    pugi::xml_node node(mElement);
    for (; node && mElementNumber < number; ++mElementNumber) node = node.next_sibling();
    mElement = node.internal_object();
    return DataReader(mElement);
}

Ref<ISerializeable> DataReader::ReadObject(ImmutableString key) const { return OpenObject(key).MakeObject(); }

Ref<ISerializeable> DataReader::MakeObject() const {
    Guid classID;
    if (!TextToValue(pugi::xml_node(mNode).attribute(kClassName).value(), classID)) return {};
    auto const object = ZKL::CreateClassInstanceRef(classID).Query<ISerializeable>();
    // SerializeIn may move the places kept in its reader; with a copy, those of this handle stay.
    DataReader reader = *this;
    if (object) object->SerializeIn(GetVersion(), reader);
    return object;
}

UTF8String WriteToXML(Ref<ISerializeable> object, ImmutableString key) {
    if (!object) return {};
    pugi::xml_document document;
    unsigned deepest = 0;
    DataWriter(document.append_child(key.AsString().c_str()).internal_object(), 1, deepest).Fill(*object);
    // Tested after the object has written itself, because the depth is known only then.
    if (deepest > kDeepestNesting) return {};
    return DocumentText(document, pugi::format_raw | pugi::format_no_declaration);
}

Ref<ISerializeable> ReadFromXML(UTF8String const& xml, ImmutableString key) {
    pugi::xml_document document;
    if (!document.load_buffer(xml.data(), xml.size(), pugi::parse_default, pugi::encoding_utf8)) return {};
    if (IsNestedTooDeep(document)) return {};
    return DataReader(document.child(key.AsString().c_str()).internal_object()).MakeObject();
}

// Defined here because the header only declares xml_document, and unique_ptr needs the full type
// to delete it.
XMLFile::XMLFile() : mDocument(std::make_unique<pugi::xml_document>()) {}
XMLFile::~XMLFile() = default;

Result XMLFile::Load(File const& file) {
    auto const path = qelcore::utility::UTF16to8(file.FullPath());
    if (mDocument->load_file(path.c_str(), pugi::parse_default, pugi::encoding_utf8) && !IsNestedTooDeep(*mDocument))
        return ZKL::kResult_OK;
    // A failed parse can leave part of a tree, and one nested too deep is there in full; both must
    // go.
    mDocument->reset();
    return ZKL::kResult_Failed;
}

Result XMLFile::LoadOrPutAside(File const& file, unsigned newest) {
    Result const result = Load(file);
    unsigned const version = GetReader().GetVersion();
    // An absent version reads as 0 and is refused. With 3 as the newest, versions 1 to 3 pass,
    // while 0 and 4 are put aside.
    if (ZKL::ResultSucceeded(result) && version > 0 && version <= newest) return ZKL::kResult_OK;
    qelcore::filesupport::PutAside(file);
    return ZKL::kResult_Failed;
}

Result XMLFile::Save(File const& file) const {
    // Comes before any writing, so a refusal leaves the old file in place.
    if (mDeepest > kDeepestNesting) {
        qelcore::debug::ReportError(qelcore::utility::UTF16to8(file.FullPath()) + " is nested too deep to be saved.");
        return ZKL::kResult_Failed;
    }
    try {
        qelcore::filesupport::SafeSave::Write(file, DocumentText(*mDocument, pugi::format_indent));
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("BE::XMLFile::Save");
        return ZKL::kResult_Failed;
    }
}

DataWriter XMLFile::GetWriter() {
    pugi::xml_node root = mDocument->document_element();
    // Made when there is no root yet; later calls get the same one, and a loaded root keeps its
    // own name.
    if (!root) root = mDocument->append_child("Document");
    return {root.internal_object(), 1, mDeepest};
}

DataReader XMLFile::GetReader() const { return DataReader(mDocument->document_element().internal_object()); }

}  // namespace BE
