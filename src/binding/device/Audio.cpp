#include "binding/Table.h"
#include "device/audio/AudioControllers.h"

namespace Client {

using namespace Kestrom;

static void Bind(ClassTable<AudioItem>& type) {
    type.Function("Reset", &AudioItem::Reset)
        .Function("Play", &AudioItem::Play)
        .Function("IsValid", &AudioItem::IsValid)
        .Constructor<>()
        .ReadOnly("Delay", &AudioItem::delay);
}
EXPOSE(ClassTable, AudioItem)

static void Bind(ClassTable<AudioSourcePool>& type) { type.Constructor<Transform*, Transform*>(); }
EXPOSE(ClassTable, AudioSourcePool)

// The members that all controllers have in scripts.
template <class T> static ClassTable<T>& BindController(ClassTable<T>& type) {
    return type.Function("Stop", &T::Stop)
        .Function("SetPosition", &T::SetPosition)
        .Function("SetTransform", &T::SetTransform)
        .Function("Play", &T::Play)
        .Function("Update", &T::Update)
        .Function("FinshAudio", &T::FinshAudio)
        .ReadOnly("IsPlaying", &T::IsPlaying)
        .ReadOnly("LeftTime", &T::LeftTime);
}

static void Bind(ClassTable<AudioDummyController>& type) { BindController(type); }
EXPOSE(ClassTable, AudioDummyController)

static void Bind(ClassTable<AudioSingleController>& type) {
    BindController(type.Function("ToString", &AudioSingleController::ToString))
        .Constructor([](AudioSourcePool& pool, AudioItem& item, const AudioSubItem& subItem, bool loop) {
            return New<AudioSingleController>(&pool, &item, subItem, loop);
        });
}
EXPOSE(ClassTable, AudioSingleController)

static void Bind(ClassTable<AudioSequenceController>& type) {
    BindController(type.Function("ToString", &AudioSequenceController::ToString))
        .Constructor([](AudioItem& item, AudioSourcePool& pool, AudioSource* source, std::vector<AudioSubItem> subItems) {
            return New<AudioSequenceController>(&item, &pool, source, std::move(subItems));
        });
}
EXPOSE(ClassTable, AudioSequenceController)

} // namespace Client
