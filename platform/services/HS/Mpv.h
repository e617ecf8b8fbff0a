#pragma once

#include <mpv/client.h>
#include <mpv/render.h>

namespace HS {
// The functions of libmpv. It is loaded when something first plays, since linking it would delay each start of the
// program.
struct Mpv {
    // Null when this machine has none. Any thread.
    static Mpv const* Get();

    decltype(&mpv_create) create;
    decltype(&mpv_initialize) initialize;
    decltype(&mpv_terminate_destroy) destroy;
    decltype(&mpv_set_option_string) setOption;
    decltype(&mpv_command_async) command;
    decltype(&mpv_command_node_async) commandWithNames;
    decltype(&mpv_set_property_async) setProperty;
    decltype(&mpv_observe_property) observe;
    decltype(&mpv_wait_event) waitEvent;
    decltype(&mpv_set_wakeup_callback) setWakeup;
    decltype(&mpv_render_context_create) createRenderer;
    decltype(&mpv_render_context_free) freeRenderer;
    decltype(&mpv_render_context_set_update_callback) setUpdate;
    decltype(&mpv_render_context_update) update;
    decltype(&mpv_render_context_render) render;
};
}  // namespace HS
