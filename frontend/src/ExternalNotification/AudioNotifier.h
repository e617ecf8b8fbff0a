#pragma once

#include <array>

#include "frontend/src/ExternalNotification/ExternalNotificationManager.h"

namespace RWT::Notifier {

inline constexpr char16_t const* kEncodeDoneSuccessChime = u"rnd_okay.wav";
inline constexpr char16_t const* kEncodeDoneFailChime = u"rnd_fail.wav";

// Plays a chime when an output fails or the queue ends: one at most between two starts.
class AudioNotifier : public IExternalNotificationSubscriber {
public:
    bool SetProperty(enumPropertyType property, bool value) override;
    void ItemStarted(enumResultType) override { mArmed = true; }
    void ItemCompleted(enumResultType result) override;
    void QueueStarted(enumResultType) override { mArmed = true; }
    void QueueCompleted(enumResultType result) override;

private:
    void PlaySoundFile(UTF16String const& name);

    std::array<bool, 3> mProperties{};
    bool mArmed = true;
};

}  // namespace RWT::Notifier
