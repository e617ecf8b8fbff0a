/*
 * Keeps the shortcut of each command, runs commands by their keys and stores the user's choices.
 * Defaults and custom keys lie in two maps, and a custom entry hides the default. Changes to
 * either map go through ChangeKeys(), which tells the grab function what keys to take or release.
 * Keys are compared as text, so they are brought into one portable spelling first. The file helper
 * at the end moves the shortcut folder to another name and back; Load() undoes such a move before
 * it reads.
 */
#include "platform/workspace/ulk/KeyCommandManager.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QKeySequence>
#include <QWidget>
#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/ulk/Commands.h"

namespace ulk::uisupport {
namespace {
constexpr char16_t kFolder[] = u"Shortcuts";
constexpr char16_t kFile[] = u"Custom.xml";

QKeySequence ToSequence(std::string const& keys) {
    return QKeySequence::fromString(QString::fromStdString(keys), QKeySequence::PortableText);
}

// One key with its modifiers in one spelling; "" when the text names none.
std::string Normalize(std::string const& keys) {
    // "shift+ctrl+s" becomes "Ctrl+Shift+S", while "Ctrl+K, Ctrl+C" gives "", being two keys in a
    // row.
    QKeySequence const sequence = ToSequence(keys);
    if (sequence.count() != 1 || sequence[0].key() == Qt::Key_unknown) return {};
    return sequence.toString(QKeySequence::PortableText).toStdString();
}

// Shift alone does not count: Shift+A is plain as A is, but Ctrl+A and F5 are not.
bool IsPlainKey(QKeyCombination keys) {
    bool const isFunctionKey = keys.key() >= Qt::Key_F1 && keys.key() <= Qt::Key_F35;
    return !isFunctionKey && !(keys.keyboardModifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

// Plain keys are not grabbed, since that would take them from a text field in which the user
// types.
bool MustBeGrabbed(std::string const& keys) { return !keys.empty() && !IsPlainKey(ToSequence(keys)[0]); }

bool TextFieldHasFocus() {
    QWidget const* const focus = QApplication::focusWidget();
    // A list has it as well, since its entries may be edited.
    return focus && focus->testAttribute(Qt::WA_InputMethodEnabled) && !qobject_cast<QAbstractItemView const*>(focus);
}

File CustomFile(Dir const& folder) { return File(Dir(folder, kFolder).FullPath() + u'/' + kFile); }
}  // namespace

KeyCommandManager& KeyCommandManager::Get() {
    static KeyCommandManager manager;
    return manager;
}

std::set<int> KeyCommandManager::KnownCommands() const {
    // A set of its own, so that callers can erase custom entries while they go through it.
    std::set<int> commands;
    for (auto const* known : {&mDefaults, &mCustom})
        for (auto const& [id, keys] : *known) commands.insert(id);
    return commands;
}

std::vector<int> KeyCommandManager::CommandsWithKeys(std::string const& keys) const {
    std::vector<int> commands;
    // Without this check "" would match the commands that have no shortcut.
    if (!keys.empty())
        std::ranges::copy_if(KnownCommands(), std::back_inserter(commands),
                             [&](int id) { return GetShortcut(id) == keys; });
    return commands;
}

template <class Change> void KeyCommandManager::ChangeKeys(int commandId, Change change) {
    // A copy, because GetShortcut() returns a reference into the maps that change() alters.
    std::string const before = GetShortcut(commandId);
    change();
    std::string const after = GetShortcut(commandId);
    if (!mGrab || before == after) return;
    // Two commands may share keys, so they are released when the last one gives them up. If the
    // only command with Ctrl+S moves to Ctrl+T, Ctrl+S is released and then Ctrl+T grabbed.
    if (MustBeGrabbed(before) && CommandsWithKeys(before).empty()) mGrab(before, false);
    if (MustBeGrabbed(after)) mGrab(after, true);
}

void KeyCommandManager::SetDefault(int commandId, std::string const& keys) {
    ChangeKeys(commandId, [&] { mDefaults[commandId] = Normalize(keys); });
}

void KeyCommandManager::SetShortcut(int commandId, std::string const& text) {
    std::string const keys = Normalize(text);
    auto const set = [this](int id, std::string const& wanted) {
        ChangeKeys(id, [&] {
            auto const standard = mDefaults.find(id);
            // An entry is kept just where it differs from the default. If command 1 has Ctrl+S by
            // default and command 2 is given it, 1 gets an empty custom entry, which keeps its
            // default from coming back.
            if (wanted == (standard == mDefaults.end() ? std::string() : standard->second))
                mCustom.erase(id);
            else
                mCustom[id] = wanted;
        });
    };
    for (int const owner : CommandsWithKeys(keys))
        if (owner != commandId) set(owner, {});
    set(commandId, keys);
    if (mChanged) mChanged();
}

std::string const& KeyCommandManager::GetShortcut(int commandId) const {
    static std::string const none;
    for (auto const* commands : {&mCustom, &mDefaults}) {
        auto const found = commands->find(commandId);
        // An empty custom entry counts as found: the command has lost its keys, and the default
        // must not show through.
        if (found != commands->end()) return found->second;
    }
    return none;
}

bool KeyCommandManager::GetShortcutString(int commandId, UTF16String& text) const {
    std::string const& keys = GetShortcut(commandId);
    if (keys.empty()) return false;
    // The native spelling is for display, such as in menus; the maps and the file keep the
    // portable one.
    text = qelui::native::FromQt(ToSequence(keys).toString(QKeySequence::NativeText));
    return true;
}

bool KeyCommandManager::RouteKeyEvent(qelui::ui::KeyboardEvent const& event) {
    QKeyCombination const keys(qelui::native::ToQtKeys(event.modKeys), Qt::Key(event.key));
    // An A typed into a text field stays with the field, while Ctrl+S goes on to its command.
    if (IsPlainKey(keys) && TextFieldHasFocus()) return false;
    return RunCommandWithKeys(QKeySequence(keys).toString(QKeySequence::PortableText).toStdString());
}

bool KeyCommandManager::RunCommandWithKeys(std::string const& keys) {
    // The former value is put back rather than false, so that a command run from within another
    // does not end the outer one's mark.
    qelcore::Finally const end([this, before = std::exchange(mIsRunningCommand, true)] { mIsRunningCommand = before; });
    // Where commands share keys, the lowest id is tried first, and the next one only if that was
    // not enabled or not handled.
    return std::ranges::any_of(CommandsWithKeys(keys), CommandHandler::RunCommandIfEnabled);
}

void KeyCommandManager::Reset() {
    for (int const id : KnownCommands()) ChangeKeys(id, [&] { mCustom.erase(id); });
    if (mChanged) mChanged();
}

void KeyCommandManager::Load(Dir const& folder) {
    // The program may have been killed while the shortcuts were on their way to the user's account.
    KeyboardShortcutFileHelper::RestorePlainName(folder);
    PropList list;
    // Nothing has been cleared yet, so without a readable file the present shortcuts stay.
    if (!qelcore::filesupport::ReadSettings(CustomFile(folder), list)) return;
    for (int const id : KnownCommands()) ChangeKeys(id, [&] { mCustom.erase(id); });
    for (std::string const& name : list.Keys()) {
        std::string text;
        list.GetStringValue(name, text);
        std::string const keys = Normalize(text);
        // a text that names no key is damaged
        if (keys.empty() && !text.empty()) continue;
        // A name not yet known gets its id now. The command finds its shortcut under it when it
        // asks for an id by that name later, and Save() does not lose the entry.
        int const id = CommandRegistry::Get().CommandIDForName(qelcore::utility::UTF8to16(name), true);
        ChangeKeys(id, [&] { mCustom[id] = keys; });
    }
    if (mChanged) mChanged();
}

ZKL::Result KeyCommandManager::Save(Dir const& folder) const {
    PropList list;
    // The file holds names, since ids are handed out in the order of asking and may differ in the
    // next run. A command without a name is left out.
    for (auto const& [id, keys] : mCustom)
        if (UTF16String const name = CommandRegistry::Get().NameForCommandID(id); !name.empty())
            list.SetStringValue(qelcore::utility::UTF16to8(name), keys);
    return qelcore::filesupport::WriteSettings(CustomFile(folder), list);
}

void KeyCommandManager::SetGrabFunction(GrabFunction grab) {
    mGrab = std::move(grab);
    if (!mGrab) return;
    std::set<std::string> used;
    // Keys that were set before there was a function are grabbed now, each once however many
    // commands share it.
    for (int const id : KnownCommands()) used.insert(GetShortcut(id));
    for (std::string const& keys : used)
        if (MustBeGrabbed(keys)) mGrab(keys, true);
}

namespace {
// What both have stays in its newer form. A folder that could not give everything stays too.
void MoveFiles(Dir const& from, Dir const& to) {
    auto const writeTime = [](File const& file) {
        std::error_code ignored;
        // On an error this gives the earliest time there is, so a file whose time cannot be read
        // counts as the older one.
        return std::filesystem::last_write_time(qelcore::utility::UTF16to8(file.FullPath()), ignored);
    };
    bool complete = to.Create();
    for (File const& file : from.Files()) {
        File const other(to.FullPath() + u'/' + file.Name());
        // CopyTo() stands before complete so that one failed copy does not keep the remaining
        // files from being copied.
        if (!other.Exists() || writeTime(other) < writeTime(file)) complete = file.CopyTo(other) && complete;
    }
    if (complete) from.Delete();
}
}  // namespace

UTF16String KeyboardShortcutFileHelper::GetOSSpecificFolderName() { return u"Shortcutsmac"; }

Dir KeyboardShortcutFileHelper::MakeKeyboardSubDir(Dir const& base) {
    Dir plain(base, kFolder);
    Dir const renamed(base, GetOSSpecificFolderName());
    // Made even if no shortcut was ever saved, so that there is a folder to rename.
    plain.Create();
    // One that is there already is left from a run that was broken off.
    if (!plain.Rename(renamed.Name())) MoveFiles(plain, renamed);
    return renamed;
}

void KeyboardShortcutFileHelper::RestorePlainName(Dir const& base) {
    Dir renamed(base, GetOSSpecificFolderName());
    // When both folders exist the rename may fail, and the files are then merged into the plain
    // one.
    if (renamed.Exists() && !renamed.Rename(kFolder)) MoveFiles(renamed, Dir(base, kFolder));
}

}  // namespace ulk::uisupport
