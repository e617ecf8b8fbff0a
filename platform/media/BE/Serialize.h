#pragma once

#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/ShortNames.h"

namespace BE {
// "SerializeableTypeMismatch"
class exSerializeableTypeMismatch : public ZKL::Exception {
public:
    char const* what() const noexcept override;
};

// a value that knows its type
class SerializeableValueBase {
public:
    // int32 5, uint32 6, int64 7, double 8, text 11, bool 12, Guid 13
    int const typeCode;
    // another type: throws, keeps its value
    virtual void Assign(SerializeableValueBase const& other) = 0;
    // unreadable: keeps its value
    virtual void Assign(char const* text) = 0;
    // "%i", "%u", "%lli", "true", "false", the text, the Guid
    virtual UTF8String ToUTF8String() const = 0;
    virtual std::unique_ptr<SerializeableValueBase> Clone() const = 0;
    // 1
    unsigned GetVersion() const;
};
// of the types above, UTF8String and UTF16String; its member is `value`
template <class T> class SerializeableValue;

class ISerializeable : public virtual ZKL::ZKLUnknown {
public:
    virtual void SerializeOut(class DataWriter& writer) const = 0;
    virtual void SerializeIn(unsigned version, class DataReader& reader) = 0;
    virtual unsigned GetVersion() const = 0;
    // registered with ZKL::RegisterClass, else it cannot be read back
    virtual Guid GetClassID() const = 0;
    virtual ImmutableString GetClassName() const = 0;
    // for display
    virtual void SerializeToSink(class IDictionarySink& sink) const {}
};
class IDictionarySink {
public:
    virtual void Add(ImmutableString key, UTF8String const& text) = 0;
};

// One object of a document. Cheap handles, valid as long as the document. T: the types of SerializeableValue,
// and PixelAspectRatio ("10:11").
class DataWriter {
public:
    void SetVersion(unsigned version);
    // the same key again replaces the value
    template <class T> void WriteValue(ImmutableString key, T const& value);
    // a section, a nested object or a list
    DataWriter OpenObject(ImmutableString key);
    // of a list; numbered by its place
    DataWriter AppendElement(ImmutableString className);
    // with class id and version; an empty one writes nothing
    void WriteObject(ImmutableString key, Ref<ISerializeable> object);
};
class DataReader {
public:
    // false: absent; reading from it gives nothing and does no harm
    explicit operator bool() const;
    unsigned GetVersion() const;
    // absent or no T: false, and value stays as it was
    template <class T> bool ReadValue(ImmutableString key, T& value) const;
    DataReader OpenObject(ImmutableString key) const;
    DataReader GetElement(unsigned number) const;
    // a new object of the stored class; empty: absent or unknown class
    Ref<ISerializeable> ReadObject(ImmutableString key) const;
};

// An object as a text of its own: snapshots for undo.
// empty for an empty object: test it before anything is removed
UTF8String WriteToXML(Ref<ISerializeable> object, ImmutableString key);
// empty: broken, another key, an unknown class. Then Query<I>()
Ref<ISerializeable> ReadFromXML(UTF8String const& xml, ImmutableString key);

class XMLFile {
public:
    // negative: missing, broken, or nested too deep
    Result Load(File const& file);
    // in one step; negative: the old file is untouched
    Result Save(File const& file) const;
    DataWriter GetWriter();
    DataReader GetReader() const;
};
}  // namespace BE
