#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace RWT::CloudServices {
// The class of the manager: 69015E0F-7E8A-41E4-97FC-C89B8193765D.
extern Guid const kCloudServicesManagerID;
enum SyncType : std::int32_t { kSync_Upload = 0, kSync_Download = 1, kSync_Ask = 2 };
// Asked once, on the worker, before anything is copied. It may change the direction; false stops the work.
using DirectionCallback = std::function<bool(SyncType& direction, bool conflict)>;

class ICloudSession : public virtual ZKL::ZKLUnknown {
public:
    // Always one plain folder name.
    virtual UTF16String GetUserID() const = 0;
    virtual UTF16String GetUserGUID() const = 0;
    // Good for this process only, so it is not worth storing.
    virtual UTF16String GetAuthToken() const = 0;
    virtual bool IsSignedIn() const = 0;
    virtual Ref<ZKL::WorkerOperation> CreateSyncOperation(SyncType direction, UTF16String const& settingsFolder,
                                                          std::vector<UTF16String> const& folders,
                                                          DirectionCallback ask) = 0;
};
class ICloudServicesManager : public virtual ZKL::ZKLUnknown {
public:
    // Without an identity, or when the account is not there any more, the user signs in. Empty: cancelled.
    virtual Ref<ICloudSession> OpenSession(UI_Node* owner, MessageFunction logo, UTF16String const& userID,
                                           UTF16String const& userGUID, UTF16String const& authToken,
                                           std::function<bool(UTF16String const& userID)> isPrimaryUser) = 0;
};
}  // namespace RWT::CloudServices
