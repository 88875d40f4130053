/*
 * Reads a sound file and adds it as an AudioClip, with its format in the fields and its bytes as
 * data.
 */
#include "builder/importers/Importer.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/SoundFile.h"

namespace Builder {

void ImportSound(Import& import) {
    SoundFile sound = SoundFile::Read(import.Read());
    json fields = {{"samples", sound.samples}, {"channels", sound.channels}, {"frequency", sound.frequency}};
    // Left out for other sounds, so a missing field means false.
    if (sound.isVorbis) fields["isVorbis"] = true;
    import.Add<AudioClip>(import.name, fields, std::move(sound.bytes));
}

} // namespace Builder
