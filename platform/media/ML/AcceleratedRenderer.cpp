/*
 * Finds out which hardware devices ffmpeg can open on this machine and keeps the id of the one in
 * use. GetModules tries the entries of kDevices once, in the order of the table, and then hands
 * out that same list, unless a test has put its own in place. The current id is the one last set,
 * or the backend's stored value as long as none was set. One mutex guards both of these overrides.
 */
#include "platform/media/ML/AcceleratedRenderer.h"
#include "platform/media/BE/MediaFile.h"

extern "C" {
#include <libavutil/hwcontext.h>
}

#include <cstdio>
#include <mutex>
#include <optional>
#include <utility>

#include "platform/core/qelcore/Localizer.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/TestHelp.h"

namespace ML {

namespace {

using Modules = std::vector<Ref<IAcceleratedRendererModule>>;

struct Device {
    AVHWDeviceType type;
    Guid id;
    char16_t const* name;
    char const* option;
};
constexpr Device kDevices[] = {
    {AV_HWDEVICE_TYPE_VAAPI, Guid{"0F9D6C3B-2B0A-4B8A-9C1E-7D1C1B5A0001"}, u"VAAPI", "vaapi"},
    {AV_HWDEVICE_TYPE_CUDA, Guid{"0F9D6C3B-2B0A-4B8A-9C1E-7D1C1B5A0002"}, u"CUDA", "cuda"},
    {AV_HWDEVICE_TYPE_QSV, Guid{"0F9D6C3B-2B0A-4B8A-9C1E-7D1C1B5A0003"}, u"Quick Sync", "qsv"},
    {AV_HWDEVICE_TYPE_VDPAU, Guid{"0F9D6C3B-2B0A-4B8A-9C1E-7D1C1B5A0004"}, u"VDPAU", "vdpau"},
};

class DeviceModule : public virtual IAcceleratedRendererModule {
public:
    explicit DeviceModule(Device const& device) : mDevice(device) {}
    Guid GetID() const override { return mDevice.id; }
    UTF16String GetDisplayName() const override { return mDevice.name; }
    UTF8String GetDecoderOption() const override { return mDevice.option; }

private:
    // A reference is enough: the modules are made from entries of kDevices, which last as long as
    // the program.
    Device const& mDevice;
};

// Some drivers write to the error stream that the machine has no such device, which is no news on most of them.
bool HasDevice(AVHWDeviceType type) {
    // Never closed: another thread may be writing to it by chance.
    static std::FILE* const nowhere = std::fopen("/dev/null", "w");
    // If the null device could not be opened, stderr stays as it is and the messages simply
    // appear.
    std::FILE* const errors = nowhere ? std::exchange(stderr, nowhere) : stderr;
    AVBufferRef* context = nullptr;
    bool const found = av_hwdevice_ctx_create(&context, type, nullptr, nullptr, 0) >= 0;
    stderr = errors;
    // Only the answer counts, so a device that did open is released at once.
    av_buffer_unref(&context);
    return found;
}

Modules AskMachine() {
    BE::TraceLibraryMessages();
    Modules modules;
    for (Device const& device : kDevices)
        if (HasDevice(device.type)) modules.push_back(Ref<IAcceleratedRendererModule>(new DeviceModule(device)));
    return modules;
}

std::mutex sMutex;
// No value means that no test has set a list; an empty list is a real answer, a machine without
// devices.
std::optional<Modules> sTestModules;
// The empty id set here is a choice too, software only, and still hides the stored value.
std::optional<Guid> sCurrent;

}  // namespace

std::vector<Ref<IAcceleratedRendererModule>> IAcceleratedRendererModule::GetModules() {
    {
        // The lock ends with this block, so setting or reading the current id does not have to
        // wait for the slow search below.
        std::scoped_lock const lock(sMutex);
        if (sTestModules) return *sTestModules;
    }
    // Asked once; who comes meanwhile waits here.
    static Modules const sModules = AskMachine();
    return sModules;
}

Guid GetCurrentAcceleratedSequenceRendererID() {
    {
        std::scoped_lock const lock(sMutex);
        if (sCurrent) return *sCurrent;
    }
    // The stored id is not kept in sCurrent, so the backend is asked again on each call until an
    // id is set.
    Guid stored;
    BE::GetBackend()->GetValue(BE::kPrefsAcceleratedRendererOverridenIdentifier, stored);
    return stored;
}

void SetCurrentAcceleratedSequenceRendererID(Guid const& id) {
    std::scoped_lock const lock(sMutex);
    sCurrent = id;
}

UTF16String AcceleratedRendererDisplayName(Guid const& id) {
    // Answered before the list is fetched, so this name never waits for the search for devices.
    if (id == Guid())
        return qelcore::ZString("$$$/Trellan/ML/SoftwareOnlyRenderer=Velomere Playback Engine Software Only");
    for (auto const& module : IAcceleratedRendererModule::GetModules())
        if (module && module->GetID() == id) return module->GetDisplayName();
    return {};
}

namespace testhelp {

void SetAcceleratedRendererModules(std::vector<Ref<IAcceleratedRendererModule>> modules) {
    std::scoped_lock const lock(sMutex);
    sTestModules = std::move(modules);
}

}  // namespace testhelp
}  // namespace ML
