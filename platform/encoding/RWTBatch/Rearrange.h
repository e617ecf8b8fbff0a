#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "platform/encoding/RWTBatch/Types.h"

namespace RWTBatch {
// All of `things`, with those that move in their new places. A place past the end is the end.
template <class T>
std::vector<Ref<T>> Rearrange(std::vector<Ref<T>> const& things, std::vector<NewPlace> const& places) {
    std::unordered_map<Guid, unsigned> indexes;
    for (NewPlace const& place : places) indexes[place.id] = place.index;
    std::vector<std::pair<unsigned, Ref<T>>> moving;
    std::vector<Ref<T>> rearranged;
    std::vector<Ref<T>> staying;
    for (Ref<T> const& thing : things)
        if (auto const found = indexes.find(thing->GetGuid()); found == indexes.end())
            staying.push_back(thing);
        else
            moving.emplace_back(found->second, thing);
    std::ranges::stable_sort(moving, {}, [](auto const& moved) { return moved.first; });

    auto next = staying.begin();
    for (auto const& [index, thing] : moving) {
        while (rearranged.size() < index && next != staying.end()) rearranged.push_back(*next++);
        rearranged.push_back(thing);
    }
    rearranged.insert(rearranged.end(), next, staying.end());
    return rearranged;
}
}  // namespace RWTBatch
