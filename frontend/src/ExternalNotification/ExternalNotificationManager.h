#pragma once

#include <map>
#include <mutex>

#include "platform/core/ShortNames.h"

// What the frontend tells when outputs and the queue begin and end, and who wants to hear it.
namespace RWT::Notifier {

enum enumExternalNotifierType { kNotifier_Audio = 0 };
enum enumResultType { kResult_Success = 0, kResult_Failure = 1 };
// The first one switches a notifier on; the audio notifier only keeps the others.
enum enumPropertyType { kProperty_Enabled = 0, kProperty_Second = 1, kProperty_Third = 2 };

class IExternalNotificationManager : public virtual ZKL::ZKLUnknown {
public:
    // False: there is no such notifier or property.
    virtual bool SetNotifierProperty(enumExternalNotifierType type, enumPropertyType property, bool value) = 0;
    virtual void ItemStarted(enumResultType result) = 0;
    virtual void ItemCompleted(enumResultType result) = 0;
    virtual void QueueStarted(enumResultType result) = 0;
    virtual void QueueCompleted(enumResultType result) = 0;
};

class IExternalNotificationSubscriber : public virtual ZKL::ZKLUnknown {
public:
    virtual bool SetProperty(enumPropertyType property, bool value) = 0;
    virtual void ItemStarted(enumResultType result) = 0;
    virtual void ItemCompleted(enumResultType result) = 0;
    virtual void QueueStarted(enumResultType result) = 0;
    virtual void QueueCompleted(enumResultType result) = 0;
};

// Passes events on to all notifiers. The end of the queue is told once for each start.
class ExternalNotificationManager : public IExternalNotificationManager {
public:
    ExternalNotificationManager();

    bool SetNotifierProperty(enumExternalNotifierType type, enumPropertyType property, bool value) override;
    void ItemStarted(enumResultType result) override;
    void ItemCompleted(enumResultType result) override;
    void QueueStarted(enumResultType result) override;
    void QueueCompleted(enumResultType result) override;

private:
    std::recursive_mutex mMutex;
    std::map<enumExternalNotifierType, Ref<IExternalNotificationSubscriber>> mNotifiers;
    bool mQueueCompletionReported = true;
};

Ref<IExternalNotificationManager> CreateExternalNotificationManager();

}  // namespace RWT::Notifier
