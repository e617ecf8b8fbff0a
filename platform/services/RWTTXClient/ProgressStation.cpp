/*
 * Gives the name of the station that takes progress messages.
 */
#include "platform/services/RWTTXClient/RWTTXClient.h"

ImmutableString TethrixOneMedia::GetProgressStation() {
    static ImmutableString const station{"TethrixOneMedia.Progress"};
    return station;
}
