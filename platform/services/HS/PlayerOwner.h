#pragma once

#include <list>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"
#include "platform/services/HS/PlayerView.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace HS {
// The second one is a picture without controls, which follows the pointer.
enum PlayerOwnerType { kPlayerOwner_Player = 0, kPlayerOwner_HoverScrub = 1 };
class PlayerOwner : public virtual qelcore::utility::RefCountedObject {
public:
    explicit PlayerOwner(PlayerOwnerType type) : mType(type) {}
    void Create(UI_SubView* parent, RectI const& place);
    void SetProjectItem(Ref<BE::IProjectItem> item);
    // Goes to the in point, or to the start without one.
    void SetStartPosition();
    // Null before Create.
    PlayerView* GetView() const { return mView.get(); }

protected:
    ~PlayerOwner() override;

private:
    PlayerOwnerType const mType;
    Ptr<PlayerView> mView;
};
// Reads a file and adds it to the project. Negative when it cannot be read.
int ImportOneFile(UTF16String const& path, Ref<BE::IProject> project, std::list<Ref<BE::IProjectItem>>& items);
}  // namespace HS

namespace qelmediaui {
using HS::PlayerOwner;
}
