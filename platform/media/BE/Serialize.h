#pragma once

#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/ShortNames.h"

namespace pugi {
struct xml_node_struct;
struct xml_attribute_struct;
class xml_document;
}  // namespace pugi

namespace BE {
// "SerializeableTypeMismatch"
class exSerializeableTypeMismatch : public ZKL::Exception {
public:
    char const* what() const noexcept override;
};

// How a value stands in a document: "-3", "0.5", "true", the text itself, an id, "10:11". Reading gives false, and the
// value stays as it was, when the text is no such value.
UTF8String ValueToText(std::int32_t value);
UTF8String ValueToText(std::uint32_t value);
UTF8String ValueToText(std::int64_t value);
UTF8String ValueToText(double value);
UTF8String ValueToText(bool value);
UTF8String ValueToText(UTF8String const& value);
UTF8String ValueToText(UTF16String const& value);
UTF8String ValueToText(Guid const& value);
UTF8String ValueToText(PixelAspectRatio value);
bool TextToValue(char const* text, std::int32_t& value);
bool TextToValue(char const* text, std::uint32_t& value);
bool TextToValue(char const* text, std::int64_t& value);
bool TextToValue(char const* text, double& value);
bool TextToValue(char const* text, bool& value);
bool TextToValue(char const* text, UTF8String& value);
bool TextToValue(char const* text, UTF16String& value);
bool TextToValue(char const* text, Guid& value);
bool TextToValue(char const* text, PixelAspectRatio& value);

// A value that knows its type.
class SerializeableValueBase {
public:
    virtual ~SerializeableValueBase() = default;
    // Another type throws exSerializeableTypeMismatch; the value stays.
    virtual void Assign(SerializeableValueBase const& other) = 0;
    // An unreadable text changes nothing.
    virtual void Assign(char const* text) = 0;
    virtual UTF8String ToUTF8String() const = 0;
    virtual std::unique_ptr<SerializeableValueBase> Clone() const = 0;
    unsigned GetVersion() const { return 1; }

    int const typeCode;

protected:
    explicit SerializeableValueBase(int type) : typeCode(type) {}
};

template <class T> constexpr int kTypeCode = 0;
template <> inline constexpr int kTypeCode<std::int32_t> = 5;
template <> inline constexpr int kTypeCode<std::uint32_t> = 6;
template <> inline constexpr int kTypeCode<std::int64_t> = 7;
template <> inline constexpr int kTypeCode<double> = 8;
template <> inline constexpr int kTypeCode<UTF8String> = 11;
template <> inline constexpr int kTypeCode<UTF16String> = 11;
template <> inline constexpr int kTypeCode<bool> = 12;
template <> inline constexpr int kTypeCode<Guid> = 13;

template <class T> class SerializeableValue : public SerializeableValueBase {
    static_assert(kTypeCode<T> != 0, "no type of stored values");

public:
    explicit SerializeableValue(T start = {}) : SerializeableValueBase(kTypeCode<T>), value(std::move(start)) {}

    void Assign(SerializeableValueBase const& other) override {
        if (other.typeCode != typeCode) throw exSerializeableTypeMismatch();
        Assign(other.ToUTF8String().c_str());
    }
    void Assign(char const* text) override { TextToValue(text, value); }
    UTF8String ToUTF8String() const override { return ValueToText(value); }
    std::unique_ptr<SerializeableValueBase> Clone() const override {
        return std::make_unique<SerializeableValue>(value);
    }

    T value;
};

class DataWriter;
class DataReader;
class IDictionarySink;

// An object that can be stored. Register its class id with ZKL::RegisterClass: else it cannot be read back.
class ISerializeable : public virtual ZKL::ZKLUnknown {
public:
    virtual void SerializeOut(DataWriter& writer) const = 0;
    virtual void SerializeIn(unsigned version, DataReader& reader) = 0;
    virtual unsigned GetVersion() const = 0;
    virtual Guid GetClassID() const = 0;
    virtual ImmutableString GetClassName() const = 0;
    // for display
    virtual void SerializeToSink(IDictionarySink& sink) const {}
};

class IDictionarySink {
public:
    virtual ~IDictionarySink() = default;
    virtual void Add(ImmutableString key, UTF8String const& text) = 0;
};

// One object of a document: values, and further objects, under keys that are XML names. Each key is written once. A
// light handle, valid as long as the document. The keys "ObjectVersion" and "ClassID" belong to the document itself.
class DataWriter {
public:
    void SetVersion(unsigned version);
    // T: every type that ValueToText takes.
    template <class T> void WriteValue(ImmutableString key, T const& value) { WriteText(key, ValueToText(value)); }
    // A section, a nested object or a list.
    DataWriter OpenObject(ImmutableString key) { return AppendElement(key); }
    // One more element of a list; GetElement finds it by its place.
    DataWriter AppendElement(ImmutableString className);
    // With its class id and version. An empty one writes nothing.
    void WriteObject(ImmutableString key, Ref<ISerializeable> object);

private:
    friend class XMLFile;
    friend UTF8String WriteToXML(Ref<ISerializeable> object, ImmutableString key);
    DataWriter(pugi::xml_node_struct* node, unsigned depth, unsigned& deepest)
        : mNode(node), mDepth(depth), mDeepest(&deepest) {
        if (depth > deepest) deepest = depth;
    }
    void WriteText(ImmutableString key, UTF8String const& text);
    void Fill(ISerializeable const& object);

    pugi::xml_node_struct* mNode;
    // Of the document, which is refused when it is nested too deep.
    unsigned mDepth;
    unsigned* mDeepest;
};

// One object of a document that was read. A handle belongs to one thread; copies may go to others.
class DataReader {
public:
    // False: absent. Reading from it gives nothing and does no harm.
    explicit operator bool() const { return mNode; }
    unsigned GetVersion() const;
    // Absent, or no T: false, and the value stays as it was.
    template <class T> bool ReadValue(ImmutableString key, T& value) const {
        char const* const text = FindText(key);
        return text && TextToValue(text, value);
    }
    DataReader OpenObject(ImmutableString key) const;
    // Quick when the elements are asked for in their order.
    DataReader GetElement(unsigned number) const;
    // A new object of the stored class. Empty: absent, or of an unknown class.
    Ref<ISerializeable> ReadObject(ImmutableString key) const;

private:
    friend class XMLFile;
    friend Ref<ISerializeable> ReadFromXML(UTF8String const& xml, ImmutableString key);
    explicit DataReader(pugi::xml_node_struct* node) : mNode(node) {}
    char const* FindText(ImmutableString key) const;
    Ref<ISerializeable> MakeObject() const;

    pugi::xml_node_struct* mNode;
    // where the next value is looked for first: most are read in the order in which they were written
    mutable pugi::xml_attribute_struct* mNext = nullptr;
    // the element that GetElement gave last
    mutable pugi::xml_node_struct* mElement = nullptr;
    mutable unsigned mElementNumber = 0;
};

// An object as a text of its own: snapshots for undo, nested records. Empty for an empty object, and for one that
// ReadFromXML would refuse: test it before anything is removed.
UTF8String WriteToXML(Ref<ISerializeable> object, ImmutableString key);
// Empty: broken, another key, an unknown class. Ask the result for the interface with Query.
Ref<ISerializeable> ReadFromXML(UTF8String const& xml, ImmutableString key);

// A file with one root object. Objects nested deeper than 256 are refused, by Load as well as by Save, so code that
// walks through a document needs no guard of its own.
class XMLFile {
public:
    XMLFile();
    ~XMLFile();
    XMLFile(XMLFile const&) = delete;
    XMLFile& operator=(XMLFile const&) = delete;

    // Negative: missing, broken, or nested too deep; the document is then empty.
    Result Load(File const& file);
    // The same for a file of our own. One that is broken, or of a version beyond `newest`, is put aside as well, so
    // that the next save does not replace it.
    Result LoadOrPutAside(File const& file, unsigned newest);
    // In one step. Negative: the old file is untouched.
    Result Save(File const& file) const;
    DataWriter GetWriter();
    DataReader GetReader() const;

private:
    std::unique_ptr<pugi::xml_document> mDocument;
    unsigned mDeepest = 0;
};
}  // namespace BE
