/*
 * Gives commands their ids and finds out who answers them. Running a command goes through the
 * chain of attachments twice, each time from the front: first to ask whether it is enabled, then
 * to have it handled. The static calls reach the chain through App::GetApp(), so they answer false
 * while there is no App. A dispatcher is one link of that chain and looks up its functions by id.
 */
#include "platform/workspace/ulk/Commands.h"

#include <algorithm>

#include "platform/workspace/ulk/App.h"

namespace ulk::uisupport {

CommandRegistry& CommandRegistry::Get() {
    static CommandRegistry registry;
    return registry;
}

int CommandRegistry::CommandIDForName(UTF16String const& name, bool create) {
    auto const found = mIDs.find(name);
    if (found != mIDs.end()) return found->second;
    if (!create) return 0;
    // The counter takes no notice of fixed ids, so those must stay out of the range that it hands
    // out: 100000 for the first new name, 100001 for the next.
    AddFixedID(mNextID, name);
    return mNextID++;
}

UTF16String CommandRegistry::NameForCommandID(int id) const {
    auto const found = mNames.find(id);
    return found == mNames.end() ? UTF16String() : found->second;
}

void CommandRegistry::AddFixedID(int id, UTF16String const& name) {
    mIDs[name] = id;
    mNames[id] = name;
}

void CommandHandler::AddAttachment(CommandAttachment* attachment) {
    if (std::ranges::find(mAttachments, attachment) == mAttachments.end()) mAttachments.push_back(attachment);
}

void CommandHandler::RemoveAttachment(CommandAttachment* attachment) {
    // The emptied slot keeps the index of a running loop right. Erased at once, it would make that
    // loop pass over the next attachment.
    std::ranges::replace(mAttachments, attachment, static_cast<CommandAttachment*>(nullptr));
    if (mRunning == 0) std::erase(mAttachments, nullptr);
}

template <class Ask> bool CommandHandler::AskInTurn(Ask ask) {
    struct Run {
        explicit Run(CommandHandler& handler) : handler(handler) { ++handler.mRunning; }
        ~Run() {
            // A command may run another one from within, so the slots go when the outermost run
            // ends, also by an exception.
            if (--handler.mRunning == 0) std::erase(handler.mAttachments, nullptr);
        }
        CommandHandler& handler;
    } const run(*this);
    // By index, with the size read anew: an attachment that joins meanwhile may move the vector's
    // storage, and is still asked in this run.
    for (std::size_t i = 0; i < mAttachments.size(); ++i)
        if (mAttachments[i] && ask(*mAttachments[i])) return true;
    return false;
}

bool CommandHandler::CallEnablementChain(int id, bool& enabled, bool& checked, UTF16String& menuText) {
    app::App* const application = app::App::GetApp();
    return application && application->GetCommandHandler()->AskInTurn([&](CommandAttachment& attachment) {
        return attachment.DoCommandEnabled(id, enabled, checked, menuText);
    });
}

bool CommandHandler::CallCommandChain(int id) {
    app::App* const application = app::App::GetApp();
    return application && application->GetCommandHandler()->AskInTurn(
                              [&](CommandAttachment& attachment) { return attachment.DoHandleCommand(id); });
}

bool CommandHandler::RunCommandIfEnabled(int id) {
    bool enabled = false;
    bool checked = false;
    UTF16String text;
    // An answer is not yet a yes: an attachment that returns true with enabled false ends the
    // question, and the command does not run.
    return CallEnablementChain(id, enabled, checked, text) && enabled && CallCommandChain(id);
}

void CommandDispatcher::RegisterCommandFunctions(int id, Handler handler, Enabler enabler) {
    RegisterCommandHandler(id, std::move(handler));
    RegisterCommandEnabler(id, std::move(enabler));
}

void CommandDispatcher::RegisterCommandHandler(int id, Handler handler) {
    mHandlers.try_emplace(id, std::move(handler));
}

void CommandDispatcher::RegisterCommandEnabler(int id, Enabler enabler) {
    mEnablers.try_emplace(id, std::move(enabler));
}

bool CommandDispatcher::OnCommandAlwaysEnabled(EnablementParms& parms) {
    parms.enabled = true;
    return true;
}

bool CommandDispatcher::DoHandleCommand(int id) {
    auto const found = mHandlers.find(id);
    return found != mHandlers.end() && found->second && found->second(id);
}

bool CommandDispatcher::DoCommandEnabled(int id, bool& enabled, bool& checked, UTF16String& menuText) {
    auto const found = mEnablers.find(id);
    if (found == mEnablers.end() || !found->second) return false;
    // The enabler gets a copy, so one that returns false leaves the caller's values alone. Here
    // checked comes before enabled, unlike in the parameters, and the compiler would not notice a
    // swap of two bools.
    EnablementParms parms{id, checked, enabled, menuText};
    if (!found->second(parms)) return false;
    enabled = parms.enabled;
    checked = parms.checked;
    menuText = std::move(parms.menuText);
    return true;
}

}  // namespace ulk::uisupport
