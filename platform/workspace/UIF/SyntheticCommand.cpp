/*
 * Keeps a table of the kinds of commands made at run time; an id counts as synthetic only while it
 * stands there.
 */
#include "platform/workspace/UIF/SyntheticCommand.h"

#include <map>

namespace UIF {
namespace {
std::map<std::uint32_t, int>& Kinds() {
    static std::map<std::uint32_t, int> kinds;
    return kinds;
}
}  // namespace

// The new id is not in the table until RegisterCommand puts it there.
std::uint32_t SyntheticCommand::MakeID() {
    static std::uint32_t next = 0x10000000;
    return next++;
}

// A second call for the same id replaces its kind.
void SyntheticCommand::RegisterCommand(std::uint32_t id, int kind) { Kinds()[id] = kind; }

void SyntheticCommand::UnregisterCommand(std::uint32_t id) { Kinds().erase(id); }

bool SyntheticCommand::GetCommandInfo(std::uint32_t id, int& kind) {
    auto const found = Kinds().find(id);
    if (found == Kinds().end()) return false;
    kind = found->second;
    return true;
}

bool SyntheticCommand::IsSynthetic(std::uint32_t id) { return Kinds().contains(id); }

}  // namespace UIF
