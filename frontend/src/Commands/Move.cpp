/*
 * Moves groups in the queue, or outputs within one group, to a target index as a block. Execute
 * notes the present places, works out the new ones and hands them over in one call; RevertAction
 * hands over the noted places, so it needs an Execute before it.
 */
#include "frontend/src/Commands/Move.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using RWTBatch::GetBatchInstance;
using RWTBatch::NewPlace;

Result Move::Execute() {
    mPositionBeforeMove = GetPlaces();
    MoveTo(GetPlacesAtTarget(mPositionBeforeMove));
    return ZKL::kResult_OK;
}

Result Move::RevertAction() {
    MoveTo(mPositionBeforeMove);
    return ZKL::kResult_OK;
}

bool Move::ChangesOrder() const {
    std::vector<NewPlace> const places = GetPlaces();
    // Compares only indexes, pair by pair; both lists come from the same entries in the same
    // order.
    return !std::ranges::equal(places, GetPlacesAtTarget(places), {}, &NewPlace::index, &NewPlace::index);
}

std::vector<NewPlace> Move::GetPlacesAtTarget(std::vector<NewPlace> places) const {
    // The target counts those that leave their places in front of it.
    auto const standsBefore = [this](NewPlace const& place) { return place.index < mTarget; };
    // With target 4 and entries at 1, 2 and 5, two stand in front, so the block starts at 2 and
    // takes 2, 3 and 4.
    unsigned next = mTarget - unsigned(std::ranges::count_if(places, standsBefore));
    for (NewPlace& place : places) place.index = next++;
    return places;
}

// Where the entries stand. One that has gone meanwhile has no place.
std::vector<NewPlace> Move::GetPlaces() const {
    std::vector<NewPlace> places;
    for (ItemIDInfo const& entry : mEntries) {
        if (!mGroupsMove) {
            if (auto const output = FindOutput(entry)) places.push_back({entry.itemGUID, output->GetIndex()});
        } else if (auto const group = GetBatchInstance()->GetItemGroup(entry.groupGUID)) {
            places.push_back({entry.groupGUID, group->GetIndex()});
        }
    }
    return places;
}

void Move::MoveTo(std::vector<NewPlace> const& places) const {
    // Places come only from entries, so past this line mEntries.front() exists. Its group stands
    // for all of them.
    if (places.empty()) return;
    if (mGroupsMove)
        GetBatchInstance()->MoveItemGroups(places);
    else if (auto const group = GetBatchInstance()->GetItemGroup(mEntries.front().groupGUID))
        group->MoveItems(places);
}

}  // namespace RWT::Frontend
