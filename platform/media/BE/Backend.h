#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/BE/Serialize.h"

namespace BE {
struct OverrideReadOnlyPropertyWarningMessage {};

class IProperties : public virtual ZKL::ZKLUnknown {
public:
    // Read-only: broadcasts the warning on the store's station and writes nothing. Flag 1: kept over runs.
    template <class T> void SetValue(ImmutableString key, T const& value, unsigned char flags = 0, bool commit = false);
    // absent or another type: false, and value stays as it was
    template <class T> bool GetValue(ImmutableString key, T& value) const;
    virtual bool IsReadOnly(ImmutableString key) const = 0;
    virtual ImmutableString GetStationID() const = 0;

protected:
    virtual void SetSerializeable(ImmutableString key, SerializeableValueBase const& value, unsigned char flags) = 0;
    virtual SerializeableValueBase const* GetSerializeable(ImmutableString key) const = 0;
    // false: soon
    virtual void Commit(bool now) = 0;
};
// in memory only
Ref<IProperties> CreatePropertyMap();

// an exported function takes them; nothing here makes one
class IAction : public virtual ZKL::ZKLUnknown {};
class IExecutor : public virtual ZKL::ZKLUnknown {
public:
    virtual Result Execute(Ref<IAction> action, Ref<IProperties> properties) = 0;
};

// settings of this machine, not of the cloud user
class IBackend : public virtual IProperties {
public:
    // the folder in effect; first commondirs::CacheDir()
    virtual UTF16String GetCacheFilesFolder() const = 0;
    virtual void SetCacheFilesFolder(UTF16String const& folder) = 0;
    // holds the list of all cache files
    virtual UTF16String GetCacheDatabaseFolder() const = 0;
    // takes the list along
    virtual void SetCacheDatabaseFolder(UTF16String const& folder) = 0;
    // at first false; kept, but our import never writes into a source file
    virtual bool GetWriteXMPIDOnImport() const = 0;
    virtual void SetWriteXMPIDOnImport(bool write) = 0;
};
Ref<IBackend> GetBackend();
// Guid
inline ImmutableString const kPrefsAcceleratedRendererOverridenIdentifier{"AcceleratedRenderer"};
// bool
inline ImmutableString const kPrefsMediaCacheFilesSideBySide{"MediaCacheFilesSideBySide"};
}  // namespace BE
