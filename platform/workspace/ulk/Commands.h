#pragma once

#include <functional>
#include <map>
#include <vector>

#include "platform/core/ShortNames.h"

namespace ulk::uisupport {
// One id for each command name, for the life of the process. Ids begin at 100000; 0 is no command.
class CommandRegistry {
public:
    static CommandRegistry& Get();
    // unknown name: a new id, or 0 without `create`
    int CommandIDForName(UTF16String const& name, bool create);
    // empty when unknown
    UTF16String NameForCommandID(int id) const;
    // For commands that are known by a fixed number elsewhere, so that they can have shortcuts too.
    void AddFixedID(int id, UTF16String const& name);

private:
    std::map<UTF16String, int> mIDs;
    std::map<int, UTF16String> mNames;
    int mNextID = 100000;
};

// Something that answers commands. Its owner attaches it to the application's command handler.
class CommandAttachment {
public:
    virtual ~CommandAttachment() = default;
    // true = handled
    virtual bool DoHandleCommand(int id) = 0;
    // true = this attachment decides
    virtual bool DoCommandEnabled(int id, bool& enabled, bool& checked, UTF16String& menuText) = 0;
};

// The application's chain of attachments, asked in the order in which they joined until one answers true. It keeps
// plain pointers. Attachments may come and go while it asks.
class CommandHandler {
public:
    // at the end of the chain; twice is once
    void AddAttachment(CommandAttachment* attachment);
    // unknown: nothing
    void RemoveAttachment(CommandAttachment* attachment);

    // Of the application's handler; both false without an application.
    // false: nobody answered, nothing changed
    static bool CallEnablementChain(int id, bool& enabled, bool& checked, UTF16String& menuText);
    // true: handled
    static bool CallCommandChain(int id);
    // as a menu or key does it: true when the chain says that it is enabled, and has handled it
    static bool RunCommandIfEnabled(int id);

private:
    template <class Ask> bool AskInTurn(Ask ask);

    // null where one has left while the chain was running
    std::vector<CommandAttachment*> mAttachments;
    int mRunning = 0;
};
using CommandHandlerBase = CommandHandler;

// An attachment that keeps a handler and an enabler for each command.
class CommandDispatcher : public CommandAttachment {
public:
    struct EnablementParms {
        int commandId;
        bool checked;
        bool enabled;
        UTF16String menuText;
    };
    using Handler = std::function<bool(int commandId)>;
    using Enabler = std::function<bool(EnablementParms&)>;

    // The first handler and the first enabler of an id stay. An empty one does not answer.
    void RegisterCommandFunctions(int id, Handler handler, Enabler enabler);
    void RegisterCommandHandler(int id, Handler handler);
    void RegisterCommandEnabler(int id, Enabler enabler);
    // an enabler for what is always available
    bool OnCommandAlwaysEnabled(EnablementParms& parms);

    bool DoHandleCommand(int id) override;
    bool DoCommandEnabled(int id, bool& enabled, bool& checked, UTF16String& menuText) override;

private:
    std::map<int, Handler> mHandlers;
    std::map<int, Enabler> mEnablers;
};
}  // namespace ulk::uisupport
