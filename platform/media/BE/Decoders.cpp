#include "platform/media/BE/Decoders.h"

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace BE {
Decodes WhatDecodes(UTF8String const& name) {
    AVCodec const* const decoder = avcodec_find_decoder_by_name(name.c_str());
    if (!decoder) return Decodes::kNothing;
    switch (decoder->type) {
        case AVMEDIA_TYPE_VIDEO: return Decodes::kPictures;
        case AVMEDIA_TYPE_AUDIO: return Decodes::kSound;
        default: return Decodes::kNothing;
    }
}
}  // namespace BE
