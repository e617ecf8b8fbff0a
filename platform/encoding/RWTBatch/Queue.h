#pragma once

#include <unordered_map>
#include <vector>

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/QueueLock.h"

namespace RWTBatch {
class Encoder;

// The one queue; it lives as long as the program. Sources and outputs join it on any thread and leave it on the main
// thread, since one that encodes is stopped first.
class Queue final : public IBatch, private ZKL::Listener {
public:
    static Queue& Get();

    Result Load(UTF16String const& path) override;
    Result Save(UTF16String const& path) override;

    std::uint64_t GetChangeCount() const override { return QueueLock::GetChangeCount(); }

    unsigned GetItemGroupCount() const override;
    IBatchItemGroupRef GetItemGroupAt(unsigned index) const override;
    IBatchItemGroupRef GetItemGroup(Guid const& group) const override;

    Result AddItemGroup(IBatchItemGroupRef group) override;
    Result InsertItemGroup(IBatchItemGroupRef group, unsigned index) override;
    Result RemoveItemGroup(Guid const& group) override;
    Result RemoveItemGroupAt(unsigned index) override;
    void MoveItemGroups(std::vector<NewPlace> const& places) override;
    Result RemoveItem(Guid const& group, Guid const& item) override;

    Ref<IBatchEncoder> GetBatchEncoder() const override;
    Ref<IPostProcessManager> GetPostProcessManager() const override;
    ImmutableString GetStationID() const override { return mStation; }

    // For the rest of the engine.
    std::vector<Ref<Group>> const& Groups(QueueLock const&) const { return mGroups; }
    // Places are counted as far as somebody asks: thousands of groups can come or leave one after the other.
    unsigned PlaceOf(QueueLock const& lock, Group const& group);
    // An output has come into a group of the queue, at this place. A group is announced with its first output.
    void AnnounceInsertion(QueueLock& lock, Group& group, unsigned place);
    void StopEncoding(std::vector<Ref<Output>> const& outputs);

private:
    Queue();
    void ListenToMessage(ZKL::Message const& message) override;
    void Announce(QueueLock& lock, Group& group);
    void AnnounceOutputs(QueueLock& lock, Group& group, unsigned first, unsigned last);
    Ref<Group> Find(Guid const& group) const;

    ImmutableString const mStation;
    std::vector<Ref<Group>> mGroups;
    unsigned mCounted = 0;  // so many from the first one know their places
    std::unordered_map<Guid, Ref<Group>> mGroupsByID;
};
}  // namespace RWTBatch
