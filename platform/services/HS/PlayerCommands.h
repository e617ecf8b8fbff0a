/*
 * Ties the names of menu commands to the codes that PlayerView::PostCommand takes, so that a
 * player can act on their shortcuts itself.
 */
#pragma once

#include "platform/workspace/UIF/Commander.h"

namespace HS {
// The menu commands that go to a player, and what they ask of it.
struct PlayerCommand {
    char16_t const* name;
    UIF::Commander::Code code;
};
// RunCommandWithKeys reads it from the top and stops at the first command whose shortcut fits, so
// the order matters if two share keys.
inline constexpr PlayerCommand kPlayerCommands[] = {
    {u"MediaBrowser.TogglePlay", UIF::Commander::kPlay},
    {u"MediaBrowser.ShuttleRight", UIF::Commander::kShuttleRight},
    {u"MediaBrowser.ShuttleStop", UIF::Commander::kShuttleStop},
    {u"MediaBrowser.ShuttleLeft", UIF::Commander::kShuttleLeft},
    {u"MediaBrowser.ShuttleSlowRight", UIF::Commander::kShuttleSlowRight},
    {u"MediaBrowser.ShuttleSlowLeft", UIF::Commander::kShuttleSlowLeft},
    {u"MediaBrowser.SetInPoint", UIF::Commander::kSetInPoint},
    {u"MediaBrowser.SetOutPoint", UIF::Commander::kSetOutPoint},
    {u"MediaBrowser.ClearInAndOutPoints", UIF::Commander::kClearInAndOutPoints},
};
}  // namespace HS
