/*
 * Turns failures and the end of the queue into a chime. A start arms it and the first chime
 * disarms it, so a failed output leaves the queue's end silent unless something has started in
 * between.
 */
#include "frontend/src/ExternalNotification/AudioNotifier.h"

#include "frontend/src/mac/PlaySoundFileAsync.h"

namespace RWT::Notifier {

bool AudioNotifier::SetProperty(enumPropertyType property, bool value) {
    if (std::size_t(property) >= mProperties.size()) return false;
    mProperties[property] = value;
    return true;
}

void AudioNotifier::ItemCompleted(enumResultType result) {
    // Success is silent and leaves the chime armed for the end of the queue.
    if (result == kResult_Failure && mProperties[kProperty_Enabled]) PlaySoundFile(kEncodeDoneFailChime);
}

void AudioNotifier::QueueCompleted(enumResultType result) {
    if (mProperties[kProperty_Enabled])
        PlaySoundFile(result == kResult_Success ? kEncodeDoneSuccessChime : kEncodeDoneFailChime);
}

void AudioNotifier::PlaySoundFile(UTF16String const& name) {
    if (!mArmed) return;
    mArmed = false;
    Dir const sounds(Dir(Dir::AppDir(), u"Resources"), u"sounds");
    Frontend::PlaySoundFileAsync(sounds.FullPath() + u"/" + name);
}

}  // namespace RWT::Notifier
