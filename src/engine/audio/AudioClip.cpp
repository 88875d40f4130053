#include "engine/audio/AudioClip.h"

namespace Engine {

ENGINE_DESCRIBE(AudioClip) {
    type.Field("samples", &AudioClip::samples)
        .Field("channels", &AudioClip::channels)
        .Field("frequency", &AudioClip::frequency)
        .Field("isVorbis", &AudioClip::isVorbis)
        .Data<&AudioClip::SetBytes>();
}

} // namespace Engine
