#include "platform/encoding/RWTBatch/Queue.h"

#include <algorithm>

#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTBatch/Rearrange.h"

namespace RWTBatch {
using ZKL::StationUtils::BroadcastMessage;

IBatchRef GetBatchInstance() { return IBatchRef(&Queue::Get()); }

std::vector<IBatchItemRef> GetOutputs() {
    std::vector<IBatchItemRef> outputs;
    Queue& queue = Queue::Get();
    QueueLock const lock;
    for (unsigned place = 0; IBatchItemGroupRef const group = queue.GetItemGroupAt(place); ++place)
        for (unsigned index = 0; IBatchItemRef const output = group->GetItemAt(index); ++index)
            outputs.push_back(output);
    return outputs;
}

Queue& Queue::Get() {
    // The reference keeps it for ever: other statics and late threads may still ask for it.
    static auto const& queue = *new Ref<Queue>(new Queue);
    return *queue;
}

Queue::Queue() : mStation(ZKL::StationRegistry::RegisterUniqueStation()) {
    ZKL::StationUtils::AddListener(EncoderHost::GetPresetManagerStationID(), this);
}

unsigned Queue::GetItemGroupCount() const {
    QueueLock const lock;
    return unsigned(mGroups.size());
}

IBatchItemGroupRef Queue::GetItemGroupAt(unsigned index) const {
    QueueLock const lock;
    return index < mGroups.size() ? IBatchItemGroupRef(mGroups[index]) : IBatchItemGroupRef();
}

IBatchItemGroupRef Queue::GetItemGroup(Guid const& group) const { return Find(group); }

Ref<Group> Queue::Find(Guid const& group) const {
    QueueLock const lock;
    auto const found = mGroupsByID.find(group);
    return found == mGroupsByID.end() ? Ref<Group>() : found->second;
}

unsigned Queue::PlaceOf(QueueLock const& lock, Group const& group) {
    GroupState const& state = group.Locked(lock);
    auto const isCounted = [&] { return state.index < mCounted && mGroups[state.index].get() == &group; };
    for (; !isCounted() && mCounted < mGroups.size(); ++mCounted) mGroups[mCounted]->Locked(lock).index = mCounted;
    return state.index;
}

Result Queue::AddItemGroup(IBatchItemGroupRef group) {
    Ref<Group> const own = group.Query<Group>();
    if (!own) return ZKL::kResult_Error;
    QueueLock const lock;
    GroupState const& state = own->Locked(lock);
    return InsertItemGroup(group, state.hadPlace ? state.index : unsigned(mGroups.size()));
}

Result Queue::InsertItemGroup(IBatchItemGroupRef group, unsigned index) {
    Ref<Group> const own = group.Query<Group>();
    if (!own) return ZKL::kResult_Error;
    QueueLock lock;
    if (!mGroupsByID.emplace(own->GetGuid(), own).second) return ZKL::kResult_Failed;
    unsigned const place = std::min(index, unsigned(mGroups.size()));
    mGroups.insert(mGroups.begin() + place, own);
    mCounted = std::min(mCounted, place);
    GroupState& state = own->Locked(lock);
    state.queued = state.hadPlace = true;
    own->Renumber(lock);
    for (auto const& output : own->Outputs(lock)) output->ReserveName(lock, true);
    if (!own->Outputs(lock).empty()) Announce(lock, *own);
    return ZKL::kResult_OK;
}

void Queue::Announce(QueueLock& lock, Group& group) {
    group.Locked(lock).announced = true;
    lock.Tell(mStation, InsertBatchItemGrMessage{PlaceOf(lock, group), group.GetGuid()});
    AnnounceOutputs(lock, group, 0, unsigned(group.Outputs(lock).size()));
}

void Queue::AnnounceInsertion(QueueLock& lock, Group& group, unsigned place) {
    if (group.Locked(lock).announced)
        AnnounceOutputs(lock, group, place, place + 1);
    else
        Announce(lock, group);
}

void Queue::AnnounceOutputs(QueueLock& lock, Group& group, unsigned first, unsigned last) {
    auto const& outputs = group.Outputs(lock);
    std::vector<Guid> items;
    for (unsigned place = first; place < last; ++place) items.push_back(outputs[place]->GetGuid());
    // Who hears of the group joins its station only then.
    lock.Afterwards([state = group.GetState(), groupPlace = PlaceOf(lock, group), first, items = std::move(items)] {
        if (state->station == ImmutableString()) return;
        unsigned place = first;
        for (Guid const& item : items)
            BroadcastMessage(state->station, InsertBatchItemMessage{groupPlace, state->id, place++, item});
    });
    if (std::any_of(outputs.begin() + first, outputs.begin() + last,
                    [&](auto const& output) { return output->Locked(lock).status == kStatus_Automatic; }))
        Encoder::Get().LookForAutomatic();
}

Result Queue::RemoveItemGroup(Guid const& id) {
    Ref<Group> const group = Find(id);
    if (!group) return ZKL::kResult_Failed;
    std::vector<Ref<Output>> outputs;
    bool announced = false;
    {
        QueueLock const lock;
        outputs = group->Outputs(lock);
        announced = group->Locked(lock).announced;
    }
    StopEncoding(outputs);
    if (announced) BroadcastMessage(mStation, RemovingBatchItemGrMessage{group->GetIndex(), id});

    QueueLock lock;
    // A listener may have been quicker.
    if (!mGroupsByID.erase(id)) return ZKL::kResult_Failed;
    GroupState& state = group->Locked(lock);
    unsigned const place = PlaceOf(lock, *group);
    mGroups.erase(mGroups.begin() + place);
    mCounted = std::min(mCounted, place);
    state.queued = state.announced = false;
    for (auto const& output : group->Outputs(lock)) output->ReserveName(lock, false);
    if (announced) lock.Tell(mStation, RemoveBatchItemGrMessage{group});
    return ZKL::kResult_OK;
}

Result Queue::RemoveItemGroupAt(unsigned index) {
    IBatchItemGroupRef const group = GetItemGroupAt(index);
    return group ? RemoveItemGroup(group->GetGuid()) : ZKL::kResult_Failed;
}

void Queue::MoveItemGroups(std::vector<NewPlace> const& places) {
    if (places.empty()) return;
    QueueLock lock;
    mGroups = Rearrange(mGroups, places);
    mCounted = 0;
    lock.Tell(mStation, MovedBatchItemGrsMessage{std::ranges::max(places, {}, &NewPlace::index).id});
}

Result Queue::RemoveItem(Guid const& id, Guid const& item) {
    Ref<Group> const group = Find(id);
    if (!group || !group->GetItem(item)) return ZKL::kResult_Failed;
    if (group->GetItemCount() > 1) return group->RemoveItem(item);
    Result const result = RemoveItemGroup(id);
    // A listener may have taken the output out already.
    if (ZKL::ResultSucceeded(result)) std::ignore = group->RemoveItem(item);
    return result;
}

void Queue::StopEncoding(std::vector<Ref<Output>> const& outputs) { Encoder::Get().Release(outputs); }

Ref<IBatchEncoder> Queue::GetBatchEncoder() const { return Ref<IBatchEncoder>(&Encoder::Get()); }
Ref<IPostProcessManager> Queue::GetPostProcessManager() const {
    return Ref<IPostProcessManager>(&PostProcessManager::Get());
}

void Queue::ListenToMessage(ZKL::Message const& message) {
    EncoderHost::PresetListChangedMessage list{};
    if (auto const* changed = message.As<EncoderHost::PresetListChangedMessage>()) {
        list = *changed;
    } else if (auto const* replaced = message.As<EncoderHost::PresetListChangedMessage_ReplaceUserPreset>()) {
        EncoderHost::IPreset const& preset = *replaced->newPreset;
        list = {preset.GetExporterClassID(), preset.GetExporterFileType(), preset.IsIngestPreset()};
    } else {
        return;
    }
    QueueLock lock;
    for (auto const& group : mGroups)
        for (auto const& output : group->Outputs(lock)) {
            OutputState const& state = output->Locked(lock);
            // Ingest presets stand in one list, whatever they encode to.
            bool const isIngest = list.ingest && state.preset->IsIngestPreset();
            if (isIngest || (state.format->GetClassID() == list.exporterClassID &&
                             state.format->GetFileType() == list.exporterFileType))
                lock.Tell(state.station, PresetListUpdateMessage{});
        }
}
}  // namespace RWTBatch
