#pragma once

#include <functional>

#include "platform/core/ShortNames.h"

namespace ulk::uisupport {
// one id for each name, for the life of the process
class CommandRegistry {
public:
    static CommandRegistry& Get();
    // unknown name: a new id, or 0 without `create`
    int CommandIDForName(UTF16String const& name, bool create);
    // empty when unknown
    UTF16String NameForCommandID(int) const;
    // the app names the Window-menu numbers, "Window." + tab type, so that they can have shortcuts
    void AddFixedID(int id, UTF16String const& name);
};

class CommandAttachment {
public:
    virtual ~CommandAttachment() = default;
    // true = handled
    virtual bool DoHandleCommand(int id) = 0;
    // true = this attachment decides
    virtual bool DoCommandEnabled(int id, bool& enabled, bool& checked, UTF16String& menuText) = 0;
};

// the application's chain; keeps plain pointers
class CommandHandler {
public:
    // at the end of the chain; twice is once
    void AddAttachment(CommandAttachment*);
    // unknown: nothing
    void RemoveAttachment(CommandAttachment*);
    // false: nobody answered, nothing changed
    static bool CallEnablementChain(int id, bool& enabled, bool& checked, UTF16String& menuText);
    // true: handled. Both false without an App
    static bool CallCommandChain(int id);
};
using CommandHandlerBase = CommandHandler;

// specified by 1.111
class CommandDispatcher : public CommandAttachment {
public:
    struct EnablementParms {
        int commandId;
        bool checked;
        bool enabled;
        UTF16String menuText;
    };
    // the first for an id stays
    void RegisterCommandFunctions(int id, std::function<bool(int)> handler,
                                  std::function<bool(EnablementParms&)> enabler);
    bool OnCommandAlwaysEnabled(EnablementParms&);
    bool DoHandleCommand(int id) override;
    bool DoCommandEnabled(int id, bool&, bool&, UTF16String&) override;
};

}  // namespace ulk::uisupport
