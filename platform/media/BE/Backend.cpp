#include "platform/media/BE/Backend.h"

#include <map>
#include <mutex>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/media/BE/CacheList.h"

namespace BE {

namespace {

using ValuePtr = std::shared_ptr<SerializeableValueBase const>;

class PropertyMap : public virtual IProperties {
public:
    ~PropertyMap() override { ZKL::StationRegistry::DisposeStation(mStation); }
    bool IsReadOnly(ImmutableString) const override { return false; }
    ImmutableString GetStationID() const override { return mStation; }

protected:
    struct Property {
        ValuePtr value;
        bool isKept = false;
    };

    void SetSerializeable(ImmutableString key, SerializeableValueBase const& value, unsigned char flags) override {
        ValuePtr copy = value.Clone();
        std::scoped_lock const lock(mMutex);
        mProperties[key] = {std::move(copy), (flags & 1) != 0};
    }
    ValuePtr GetSerializeable(ImmutableString key) const override {
        std::scoped_lock const lock(mMutex);
        auto const found = mProperties.find(key);
        return found == mProperties.end() ? nullptr : found->second.value;
    }
    void Commit(bool) override {}

    std::map<ImmutableString, Property> GetProperties() const {
        std::scoped_lock const lock(mMutex);
        return mProperties;
    }

private:
    ImmutableString const mStation = ZKL::StationRegistry::RegisterUniqueStation();
    mutable std::mutex mMutex;
    std::map<ImmutableString, Property> mProperties;
};

std::unique_ptr<SerializeableValueBase> MakeValue(std::int32_t typeCode) {
    switch (typeCode) {
        case kTypeCode<std::int32_t>: return std::make_unique<SerializeableValue<std::int32_t>>();
        case kTypeCode<std::uint32_t>: return std::make_unique<SerializeableValue<std::uint32_t>>();
        case kTypeCode<std::int64_t>: return std::make_unique<SerializeableValue<std::int64_t>>();
        case kTypeCode<double>: return std::make_unique<SerializeableValue<double>>();
        case kTypeCode<UTF8String>: return std::make_unique<SerializeableValue<UTF8String>>();
        case kTypeCode<bool>: return std::make_unique<SerializeableValue<bool>>();
        case kTypeCode<Guid>: return std::make_unique<SerializeableValue<Guid>>();
        default: return nullptr;
    }
}

ImmutableString const kKeyName{"Key"};
ImmutableString const kTypeName{"Type"};
ImmutableString const kValueName{"Value"};
ImmutableString const kCacheFilesFolder{"CacheFilesFolder"};
ImmutableString const kCacheDatabaseFolder{"CacheDatabaseFolder"};
ImmutableString const kWriteXMPIDOnImport{"WriteXMPIDOnImport"};

// Kept in the machine's own folder: the one with the preferences changes with the cloud user.
class Backend : public PropertyMap, public virtual IBackend {
public:
    Backend() { Load(); }
    ~Backend() override {
        if (mSaveIsDue) Save();
    }

    UTF16String GetCacheFilesFolder() const override { return GetFolder(kCacheFilesFolder); }
    void SetCacheFilesFolder(UTF16String const& folder) override { SetValue(kCacheFilesFolder, folder, 1); }
    UTF16String GetCacheDatabaseFolder() const override { return GetFolder(kCacheDatabaseFolder); }
    void SetCacheDatabaseFolder(UTF16String const& folder) override {
        UTF16String const old = GetCacheDatabaseFolder();
        if (!Dir(folder).Create()) return;
        // From here on workers write into the new list.
        SetValue(kCacheDatabaseFolder, folder, 1);
        if (!CacheList::Move(old, folder)) SetValue(kCacheDatabaseFolder, old, 1);
    }
    bool GetWriteXMPIDOnImport() const override {
        bool write = false;
        GetValue(kWriteXMPIDOnImport, write);
        return write;
    }
    void SetWriteXMPIDOnImport(bool write) override { SetValue(kWriteXMPIDOnImport, write, 1); }

protected:
    // Many changes at once are written once, when the main thread comes to its next turn.
    void Commit(bool now) override {
        if (now) Save();
        if (now || mSaveIsDue) return;
        mSaveIsDue = true;
        qelcore::threads::AsyncCallFromMainThread([this] {
            if (mSaveIsDue) Save();
        });
    }

private:
    static File GetFile() { return File(qelcore::filesupport::commondirs::LogDir().FullPath() + u"/Backend.xml"); }

    UTF16String GetFolder(ImmutableString key) const {
        UTF16String folder;
        bool const isThere = GetValue(key, folder) && Dir(folder).Exists();
        return isThere ? folder : qelcore::filesupport::commondirs::CacheDir().FullPath();
    }

    void Load() {
        XMLFile file;
        if (!GetFile().Exists()) return;
        if (!ZKL::ResultSucceeded(file.Load(GetFile()))) {
            qelcore::filesupport::PutAside(GetFile());
            return;
        }
        DataReader const root = file.GetReader();
        for (unsigned i = 0; DataReader const property = root.GetElement(i); ++i) {
            UTF8String key, text;
            std::int32_t typeCode = 0;
            property.ReadValue(kKeyName, key);
            property.ReadValue(kTypeName, typeCode);
            property.ReadValue(kValueName, text);
            if (auto const value = MakeValue(typeCode)) {
                value->Assign(text.c_str());
                SetSerializeable(ImmutableString(key), *value, 1);
            }
        }
    }

    void Save() {
        mSaveIsDue = false;
        XMLFile file;
        DataWriter root = file.GetWriter();
        for (auto const& [key, property] : GetProperties()) {
            if (!property.isKept) continue;
            DataWriter element = root.AppendElement(ImmutableString("Property"));
            element.WriteValue(kKeyName, key.AsString());
            element.WriteValue(kTypeName, std::int32_t{property.value->typeCode});
            element.WriteValue(kValueName, property.value->ToUTF8String());
        }
        GetFile().Parent().Create();
        if (!ZKL::ResultSucceeded(file.Save(GetFile())))
            qelcore::debug::ReportError("The settings of this machine could not be saved.");
    }

    bool mSaveIsDue = false;
};

}  // namespace

Ref<IProperties> CreatePropertyMap() { return Ref<IProperties>(new PropertyMap); }

Ref<IBackend> GetBackend() {
    static Ref<IBackend> const sBackend(new Backend);
    return sBackend;
}

}  // namespace BE
