/*
 * Passes each event to the notifiers in the map under one mutex, so that events from several
 * threads reach them one after another. The constructor fills the map, and the other methods only
 * read it. A queue start clears the flag and the first end sets it again; as it is set from the
 * beginning, an end without a start is dropped.
 */
#include "frontend/src/ExternalNotification/ExternalNotificationManager.h"

#include "frontend/src/ExternalNotification/AudioNotifier.h"

namespace RWT::Notifier {

ExternalNotificationManager::ExternalNotificationManager() {
    mNotifiers[kNotifier_Audio] = ZKL::SingletonSupport<AudioNotifier>::CreateClassRef();
}

bool ExternalNotificationManager::SetNotifierProperty(enumExternalNotifierType type, enumPropertyType property,
                                                      bool value) {
    std::scoped_lock const lock(mMutex);
    auto const notifier = mNotifiers.find(type);
    // A lookup with [] would add a null notifier for an unknown type, and the loops below would
    // then call it.
    return notifier != mNotifiers.end() && notifier->second->SetProperty(property, value);
}

void ExternalNotificationManager::ItemStarted(enumResultType result) {
    std::scoped_lock const lock(mMutex);
    for (auto const& [type, notifier] : mNotifiers) notifier->ItemStarted(result);
}

void ExternalNotificationManager::ItemCompleted(enumResultType result) {
    std::scoped_lock const lock(mMutex);
    for (auto const& [type, notifier] : mNotifiers) notifier->ItemCompleted(result);
}

void ExternalNotificationManager::QueueStarted(enumResultType result) {
    std::scoped_lock const lock(mMutex);
    mQueueCompletionReported = false;
    for (auto const& [type, notifier] : mNotifiers) notifier->QueueStarted(result);
}

void ExternalNotificationManager::QueueCompleted(enumResultType result) {
    std::scoped_lock const lock(mMutex);
    if (mQueueCompletionReported) return;
    for (auto const& [type, notifier] : mNotifiers) notifier->QueueCompleted(result);
    mQueueCompletionReported = true;
}

Ref<IExternalNotificationManager> CreateExternalNotificationManager() {
    return ZKL::SingletonSupport<ExternalNotificationManager>::CreateClassRef();
}

}  // namespace RWT::Notifier
