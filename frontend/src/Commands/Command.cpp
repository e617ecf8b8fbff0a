/*
 * Finds queue entries, recognises projects and turns a source into XML and back, for the commands
 * to share. Entries are looked up by id in the batch at each call, so a command can outlive the
 * objects it names. Writing and reading use the same key and must keep doing so, or undo could not
 * read what was stored.
 */
#include "frontend/src/Commands/Command.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/media/BE/Serialize.h"

namespace RWT::Frontend {
namespace {
ImmutableString const kBatchItemGroupSerializationKey("BatchItemGroupSerializationKey");
constexpr int kPlainFile = 5;
}  // namespace

RWTBatch::IBatchItemRef Command::FindOutput(ItemIDInfo const& entry) {
    auto const group = RWTBatch::GetBatchInstance()->GetItemGroup(entry.groupGUID);
    return group ? group->GetItem(entry.itemGUID) : RWTBatch::IBatchItemRef();
}

bool Command::IsAnyEncoding(std::vector<ItemIDInfo> const& entries) {
    // An output that has left the queue does not count, and an empty list gives false.
    return std::ranges::any_of(entries, [](ItemIDInfo const& entry) {
        auto const output = FindOutput(entry);
        return output && !output->IsEditable();
    });
}

bool Command::IsProject(UTF16String const& path, RWTBatch::BatchItemGrClientAppType& type) {
    // The left call fills in type, so it has to come before the test of it. kPlainFile is turned
    // down even if the platform calls the file a project.
    return RWTBatch::IsProject(path, type) && type != kPlainFile;
}

Result Command::WriteBatchItemGroupToString(RWTBatch::IBatchItemGroupRef group, UTF8String& xml) {
    // An empty text is the only sign of failure here, so callers must look at the result before
    // they keep the text.
    xml = BE::WriteToXML(group.Query<BE::ISerializeable>(), kBatchItemGroupSerializationKey);
    return xml.empty() ? ZKL::kResult_Failed : ZKL::kResult_OK;
}

RWTBatch::IBatchItemGroupRef Command::ReadBatchItemGroupFromString(UTF8String const& xml) {
    return BE::ReadFromXML(xml, kBatchItemGroupSerializationKey).Query<RWTBatch::IBatchItemGroup>();
}

}  // namespace RWT::Frontend
