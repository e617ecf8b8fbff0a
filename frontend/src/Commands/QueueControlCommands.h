#pragma once

#include "frontend/src/Commands/Command.h"

// What acts on the queue as a whole or opens something. Run once, never posted to the undo manager.
namespace RWT::Frontend {

// Negative: the queue could not be saved. An empty path saves nothing and is no failure of the user's.
class SaveQueue : public Command {
public:
    explicit SaveQueue(UTF16String const& path) : mPath(path) {}
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Save Queue"; }
    static int GetCommandId();

private:
    UTF16String mPath;
};

// Also continues a paused queue.
class StartQueue : public Command {
public:
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Start Queue"; }
    static int GetCommandId();
};

class PauseQueue : public Command {
public:
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Pause Queue"; }
    static int GetCommandId() { return 50041; }
};

class StopQueue : public Command {
public:
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Stop Queue"; }
    static int GetCommandId();
};

class StopCurrentFile : public Command {
public:
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Stop Current"; }
    static int GetCommandId();
};

class ShowLog : public Command {
public:
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Show Log"; }
    static int GetCommandId();
};

class ShowErrors : public Command {
public:
    Result Execute() override;
    static UTF16String GetCommandName() { return u"Show Errors"; }
    static int GetCommandId();
};

class HelpUsingRWTCmd : public Command {
public:
    Result Execute() override;
    static int GetCommandId();
};

// Runs a command that nobody undoes. False: it failed, and has told the error log why.
template <class C, class... Args> bool RunCommand(Args&&... args) {
    Ptr<C> const command = new C(std::forward<Args>(args)...);
    return ZKL::ResultSucceeded(command->Execute());
}

}  // namespace RWT::Frontend
