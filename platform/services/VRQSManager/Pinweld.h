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
// no players here: the host never asks for one
struct PlayerOptions {};
struct PinweldPlayer;

// What the host asks of the program.
struct PinweldHostData {
    // 13, 7
    std::uint32_t version, revision;
    char const* playerVersion;
    int (*registerExtension)(char const* id, char const* folder, PinweldExtensionData*);
    // the page's context menu; id null: the application's menu
    int (*setPanelMenu)(char const* id, char const* owner, PinweldMenuItem*);
    int (*requestStateChange)(char const* id, PinweldStateChangeData);
    int (*allocateEvalScriptEngine)(char const* id);
    int (*disposeEvalScriptEngine)(char const* id);
    int (*evalScript)(char const* id, char const* script, char const** result);
    int (*allocatePlayer)(PinweldPlayer**, PlayerOptions);
    int (*disposePlayer)(PinweldPlayer*);
    int (*unregisterExtension)(char const* id);
    int (*addIncludePath)(char const* id, char const* path);
    int (*removeIncludePath)(char const* id, char const* path);
    int (*updateMenuItem)(char const* id, char const* text, bool enabled, bool checked);
    int (*getHostCapabilities)(PinweldHostCapabilities*);
    // the host puts the page into the view
    int (*getPanel)(char const* id, void** nativeView, PinweldHtmlViewCallbacks*);
    // 1, 0
    std::uint32_t engine, reserved;
    int (*allocateScriptingEngineType)(char const* id, PinweldExtensionPlayerType);
    // valid during Initialize
    char const* extensionsFolder;
    int (*getCurrentUserID)(char const** id);
};
