/*
 * Puts a PlayerView into a parent view and fills it from project items; a free function adds files
 * to a project. Create has to come first, since SetProjectItem and SetStartPosition use the view
 * without a check.
 */
#include "platform/services/HS/PlayerOwner.h"

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/EncoderHost/Import.h"

namespace HS {

PlayerOwner::~PlayerOwner() {
    if (mView) mView->UI_RemoveFromParent();
}

void PlayerOwner::Create(UI_SubView* parent, RectI const& place) {
    mView = new PlayerView(mType == kPlayerOwner_Player);
    mView->UI_SetLocalRectF({float(place.x), float(place.y), float(place.width), float(place.height)});
    mView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    parent->ChildPushBack(mView);
}

void PlayerOwner::SetProjectItem(Ref<BE::IProjectItem> item) {
    BE::ISequenceRef sequence = BE::ProjectItemUtils::GetSequence(item);
    // A sequence is preferred to media. An item with neither leaves the view empty and without a
    // message.
    Ref<BE::IMedia> const media = sequence ? Ref<BE::IMedia>() : BE::ProjectItemUtils::GetMedia(item);
    BE::IMediaInfoRef const info = media ? media->GetMediaInfo() : BE::IMediaInfoRef();
    if (info) sequence = BE::SequenceFactory::CreateSequence(info);
    mView->SetSource(sequence);
    // Has to follow SetSource, which clears the message.
    if (media && !info)
        mView->ShowMessage(EncoderHost::GetImporterErrorStringForResult(
            ZKL::PathUtils::ExistsOnDisk(media->GetFilePath()) ? BE::kImport_NotMedia : BE::kImport_FileMissing));
}

void PlayerOwner::SetStartPosition() { mView->SetPosition(mView->GetMarks().first); }

int ImportOneFile(UTF16String const& path, Ref<BE::IProject> project, std::list<Ref<BE::IProjectItem>>& items) {
    BE::IMediaInfoRef info;
    Result const result = BE::ReadMediaInfo(path, info);
    // After a failure neither the project nor `items` has changed.
    if (ZKL::ResultSucceeded(result)) items.push_back(project->AddMedia(info));
    return int(result);
}

}  // namespace HS
