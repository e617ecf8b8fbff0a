#pragma once

#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/core/ZKL/Station.h"
#include "platform/media/BE/Serialize.h"

namespace BE {
struct OverrideReadOnlyPropertyWarningMessage {};

// Values of any stored type under keys. Read on any thread, set on the main one.
class IProperties : public virtual ZKL::ZKLUnknown {
public:
    // A read-only one is not written: the store's station hears the warning instead. Flag 1: kept over runs. `commit`:
    // written at once, else soon.
    template <class T>
    void SetValue(ImmutableString key, T const& value, unsigned char flags = 0, bool commit = false) {
        if (IsReadOnly(key)) {
            ZKL::StationUtils::BroadcastMessage(GetStationID(), OverrideReadOnlyPropertyWarningMessage{});
            return;
        }
        SetSerializeable(key, SerializeableValue<T>(value), flags);
        Commit(commit);
    }
    // Absent, or of another type: false, and the value stays as it was.
    template <class T> bool GetValue(ImmutableString key, T& value) const {
        auto const stored = GetSerializeable(key);
        return stored && stored->typeCode == kTypeCode<T> && TextToValue(stored->ToUTF8String().c_str(), value);
    }
    virtual bool IsReadOnly(ImmutableString key) const = 0;
    virtual ImmutableString GetStationID() const = 0;

protected:
    virtual void SetSerializeable(ImmutableString key, SerializeableValueBase const& value, unsigned char flags) = 0;
    // null when absent
    virtual std::shared_ptr<SerializeableValueBase const> GetSerializeable(ImmutableString key) const = 0;
    virtual void Commit(bool now) = 0;
};
// in memory only
Ref<IProperties> CreatePropertyMap();

// Nothing here makes one; an exported function takes them.
class IAction : public virtual ZKL::ZKLUnknown {};
class IExecutor : public virtual ZKL::ZKLUnknown {
public:
    virtual Result Execute(Ref<IAction> action, Ref<IProperties> properties) = 0;
};

// The settings of this machine; those of the user are in the preferences.
class IBackend : public virtual IProperties {
public:
    // The folder in effect. One that is gone, such as on a drive that was unplugged, gives way to the usual one.
    virtual UTF16String GetCacheFilesFolder() const = 0;
    virtual void SetCacheFilesFolder(UTF16String const& folder) = 0;
    // It holds the list of all cache files, which moves along. A folder that cannot take it changes nothing.
    virtual UTF16String GetCacheDatabaseFolder() const = 0;
    virtual void SetCacheDatabaseFolder(UTF16String const& folder) = 0;
    // Kept for the preferences. Importing never writes into a source file.
    virtual bool GetWriteXMPIDOnImport() const = 0;
    virtual void SetWriteXMPIDOnImport(bool write) = 0;
};
Ref<IBackend> GetBackend();

// Guid
inline ImmutableString const kPrefsAcceleratedRendererOverridenIdentifier{"AcceleratedRenderer"};
// bool
inline ImmutableString const kPrefsMediaCacheFilesSideBySide{"MediaCacheFilesSideBySide"};
}  // namespace BE
