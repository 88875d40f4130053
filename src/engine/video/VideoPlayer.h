#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/object/Actions.h"
#include "engine/video/VideoStream.h"
#include "engine/web/WebRequest.h"

namespace Engine::Video {

enum class VideoSource { VideoClip = 0, Url = 1 };
ENGINE_ENUM(VideoSource, VideoClip, Url)

// The file of a video: Ogg with Theora pictures and, if it is heard, Vorbis sound.
class VideoClip : public Object {
    ENGINE_TYPE(VideoClip, Object)

public:
    std::shared_ptr<const std::string> file;

private:
    void SetFile(std::span<const std::byte> bytes) {
        file = std::make_shared<const std::string>(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
};

// Plays a video into a texture, and its sound through an `AudioSource` on the same object, whose time it follows.
class VideoPlayer : public Behaviour {
    ENGINE_TYPE(VideoPlayer, Behaviour)

public:
    ENGINE_DELEGATE_FAMILY(EventHandler, void, VideoPlayer*);
    // Scripts know these types, but nothing raises them.
    ENGINE_DELEGATE_FAMILY(ErrorEventHandler, void, VideoPlayer*, std::string);
    ENGINE_DELEGATE_FAMILY(TimeEventHandler, void, VideoPlayer*, double);
    ENGINE_DELEGATE_FAMILY(FrameReadyEventHandler, void, VideoPlayer*, int64_t);

    bool playOnAwake = true;
    EventHandler prepareCompleted; // its properties are known, its first picture is there
    EventHandler started;

    // Where the video comes from: the clip or the address, whichever was set last. Setting another one stops the video.
    VideoSource GetSource() const { return source; }
    void SetSource(VideoSource next);
    VideoClip* GetClip() const { return clip.Get(); }
    void SetClip(VideoClip* next);
    const std::string& GetUrl() const { return url; } // a path, or an address by file, http or https
    void SetUrl(const std::string& next);

    void Prepare();
    void Play(); // prepares first if need be; from the start if it has ended
    void Pause();
    void Stop(); // and goes back to the start
    bool IsPlaying() const { return isPlaying; }

    // All 0 until it is prepared.
    uint32_t GetWidth() const { return static_cast<uint32_t>(width); }
    uint32_t GetHeight() const { return static_cast<uint32_t>(height); }
    float GetFrameRate() const { return static_cast<float>(frameRate); }
    uint64_t GetFrameCount() const { return static_cast<uint64_t>(frameCount); }
    double GetLength() const { return length; } // of pictures or sound, whichever is longer
    // Seconds and the picture at that time. Both can be set.
    double GetTime() const { return time; }
    void SetTime(double seconds);
    int64_t GetFrame() const;
    void SetFrame(int64_t number);

    Texture2D* GetTexture() const { return texture.Get(); }                 // null until it is prepared
    RenderTexture* GetTargetTexture() const { return targetTexture.Get(); } // gets a copy of its own size
    void SetTargetTexture(RenderTexture* target);

    static void StepAll(); // once a frame, after the sound

private:
    VideoSource source = VideoSource::VideoClip;
    Ref<VideoClip> clip;
    std::string url;
    Ref<RenderTexture> targetTexture;

    Ref<Networking::WebRequest> request; // while the file is on its way
    std::unique_ptr<VideoStream> stream;
    bool isPrepared = false, isPlaying = false;
    bool isFresh = false; // began in this frame, which therefore takes no time
    int width = 0, height = 0;
    int64_t frameCount = 0;
    double frameRate = 0, length = 0, time = 0;
    std::vector<uint32_t> pixels;
    Ref<Texture2D> texture;
    Ref<AudioClip> sound;
    Ref<AudioSource> speaker;

    void Open(std::shared_ptr<const std::string> file);
    void Close();
    bool HasFile();
    void Step();
    bool TakeProperties(bool waits);
    void Begin();
    void PlaySound();
    bool IsHeard() const { return sound && speaker && speaker->GetClip() == sound; }
    void Advance();
    void ShowPicture();
    void CopyPicture() const;

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine::Video
