#pragma once

#include "platform/media/qelmediatypes/Picture.h"
#include "platform/media/qelmediatypes/Time.h"
#include "platform/media/qelmediatypes/Timecode.h"

using namespace qelmediatypes;
