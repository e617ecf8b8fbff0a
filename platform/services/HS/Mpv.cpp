/*
 * Fills a table of pointers to functions of libmpv when Get is first called. A Loader looks up one
 * name after another and remembers whether any was missing. The table is handed out only if all
 * were found, so callers test one pointer instead of each function.
 */
#include "platform/services/HS/Mpv.h"

#include <dlfcn.h>

#include "platform/core/qelcore/Debug.h"

namespace HS {
namespace {

constexpr char kLibrary[] = "libmpv.so.2";

class Loader {
public:
    // RTLD_NOW makes a library that lacks something fail here and not in the middle of playing.
    Loader() : mLibrary(dlopen(kLibrary, RTLD_NOW | RTLD_LOCAL)) {}

    template <class Function> void Find(Function& function, char const* name) {
        function = mLibrary ? reinterpret_cast<Function>(dlsym(mLibrary, name)) : nullptr;
        // Once false, it stays false: a single missing function counts like a missing library.
        mComplete = mComplete && function;
    }
    bool IsComplete() const { return mComplete; }

private:
    // Never closed, since the pointers found through it outlive the Loader.
    void* const mLibrary;
    bool mComplete = true;
};

struct Loaded {
    Loaded() {
        Loader loader;
        loader.Find(functions.create, "mpv_create");
        loader.Find(functions.initialize, "mpv_initialize");
        loader.Find(functions.destroy, "mpv_terminate_destroy");
        loader.Find(functions.setOption, "mpv_set_option_string");
        loader.Find(functions.command, "mpv_command_async");
        loader.Find(functions.commandWithNames, "mpv_command_node_async");
        loader.Find(functions.setProperty, "mpv_set_property_async");
        loader.Find(functions.observe, "mpv_observe_property");
        loader.Find(functions.waitEvent, "mpv_wait_event");
        loader.Find(functions.setWakeup, "mpv_set_wakeup_callback");
        loader.Find(functions.createRenderer, "mpv_render_context_create");
        loader.Find(functions.freeRenderer, "mpv_render_context_free");
        loader.Find(functions.setUpdate, "mpv_render_context_set_update_callback");
        loader.Find(functions.update, "mpv_render_context_update");
        loader.Find(functions.render, "mpv_render_context_render");
        isComplete = loader.IsComplete();
        if (!isComplete) qelcore::debug::Trace("player", 2, std::string(kLibrary) + " is missing: nothing can play.");
    }

    Mpv functions;
    bool isComplete;
};

}  // namespace

Mpv const* Mpv::Get() {
    // Made once, even if several threads come first together. A failure is kept too: there is no
    // second try.
    static Loaded const loaded;
    return loaded.isComplete ? &loaded.functions : nullptr;
}

}  // namespace HS
