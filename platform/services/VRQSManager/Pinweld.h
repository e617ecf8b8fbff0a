#pragma once

#include <cstdint>

struct PinweldExtensionData {
    char const* name;
    char const* page;
    int width, height;
};
struct PinweldMenuItem {
    char const* text;
    char const* extensionId;
    char const* script;
    PinweldMenuItem* next;
};
struct PinweldStateChangeData {
    std::int32_t visible;
    std::int32_t unused[5];
};
struct PinweldHostCapabilities {
    std::uint8_t flags[8];
};
struct PinweldHtmlViewCallbacks {
    void (*close)(char const* id);
};
enum PinweldExtensionPlayerType : int {};
// The host never asks for a player.
struct PlayerOptions {};
struct PinweldPlayer;

// What the host asks of the program.
struct PinweldHostData {
    // 13 and 7.
    std::uint32_t version, revision;
    char const* playerVersion;
    int (*registerExtension)(char const* id, char const* folder, PinweldExtensionData*);
    // The context menu of a page, or the application's own menu when the id is null.
    int (*setPanelMenu)(char const* id, char const* owner, PinweldMenuItem*);
    int (*requestStateChange)(char const* id, PinweldStateChangeData);
    int (*allocateEvalScriptEngine)(char const* id);
    int (*disposeEvalScriptEngine)(char const* id);
    int (*evalScript)(char const* name, char const* script, char const** result);
    int (*allocatePlayer)(PinweldPlayer**, PlayerOptions);
    int (*disposePlayer)(PinweldPlayer*);
    int (*unregisterExtension)(char const* id);
    int (*addIncludePath)(char const* id, char const* path);
    int (*removeIncludePath)(char const* id, char const* path);
    int (*updateMenuItem)(char const* id, char const* text, bool enabled, bool checked);
    int (*getHostCapabilities)(PinweldHostCapabilities*);
    // Gives the view into which the host puts the page.
    int (*getPanel)(char const* id, void** nativeView, PinweldHtmlViewCallbacks*);
    // 1 and 0.
    std::uint32_t engine, reserved;
    int (*allocateScriptingEngineType)(char const* id, PinweldExtensionPlayerType);
    // Read during Initialize only.
    char const* extensionsFolder;
    int (*getCurrentUserID)(char const** id);
};
