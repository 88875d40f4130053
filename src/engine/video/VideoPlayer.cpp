/*
 * Plays a video from a clip, a packaged file or the web into a texture, with its sound on an
 * `AudioSource`. `Prepare` starts to fetch the file, and `StepAll` moves each enabled player on:
 * wait for the file, take its properties, advance the time, show the picture that belongs to it.
 * The first picture ends the preparing. `time` is the one measure of the position, from which
 * `GetFrame` works out the picture, and `Close` leads back to the start from any state.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/data/PackagedFiles.h"
#include "engine/graphics/Graphics.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <cmath>

namespace Engine::Video {

ENGINE_DESCRIBE(VideoClip) { type.Data<&VideoClip::SetFile>(); }

ENGINE_DESCRIBE(VideoPlayer) {
    type.Field("source", &VideoPlayer::source)
        .Field("clip", &VideoPlayer::clip)
        .Field("url", &VideoPlayer::url)
        .Field("targetTexture", &VideoPlayer::targetTexture)
        .Field("playOnAwake", &VideoPlayer::playOnAwake);
}

static std::vector<VideoPlayer*> players; // enabled ones

void VideoPlayer::OnEnable() {
    players.push_back(this);
    if (playOnAwake) Play();
}

void VideoPlayer::OnDisable() {
    std::erase(players, this);
    Close();
}

// Preparing.

void VideoPlayer::SetSource(VideoSource next) {
    // A new source ends the playing, while setting the same one again disturbs nothing.
    if (source != next) Close();
    source = next;
}

void VideoPlayer::SetClip(VideoClip* next) {
    if (clip != next) Close();
    clip = next;
    SetSource(VideoSource::VideoClip);
}

void VideoPlayer::SetUrl(const std::string& next) {
    if (url != next) Close();
    url = next;
    SetSource(VideoSource::Url);
}

void VideoPlayer::Prepare() {
    // Harmless to call again: a file that is open or on its way stays.
    if (stream || request || !IsActiveAndEnabled()) return;
    if (source == VideoSource::VideoClip) {
        if (clip && clip->file) Open(clip->file);
    } else if (url.find("://") != url.npos) {
        // A download is kept in memory as a whole, hence the limit of 268435456 bytes.
        constexpr int64_t longestFilm = 256 * 1024 * 1024;
        request = New<Networking::WebRequest>(url);
        request->downloadHandler = New<Networking::DownloadHandlerBuffer>(longestFilm);
        request->SendWebRequest();
    } else if (!url.empty())
        stream = std::make_unique<VideoStream>([path = url] { return std::make_unique<VideoDecoder>(PackagedFiles::Read(path)); });
}

void VideoPlayer::Open(std::shared_ptr<const std::string> file) {
    // The function shares the bytes, so they last until the decoder has been made, even if the
    // clip goes.
    stream = std::make_unique<VideoStream>([file = std::move(file)] { return std::make_unique<VideoDecoder>(*file); });
}

void VideoPlayer::Close() {
    if (IsHeard()) speaker->SetClip(nullptr);
    request = nullptr;
    stream = nullptr;
    isPrepared = isPlaying = false;
    width = height = 0;
    frameCount = 0;
    frameRate = length = time = 0;
    texture = nullptr;
    sound = nullptr;
}

// Whether the file is there. Raises if it will never come.
bool VideoPlayer::HasFile() {
    if (!request) return stream != nullptr;
    if (!request->IsDone()) return false;
    // Taken out before the check, so that a failed request is not looked at again. `answer` keeps
    // it alive for the message.
    const auto answer = std::exchange(request, nullptr);
    if (answer->GetResult() != Networking::WebRequest::Result::Success) throw std::runtime_error(answer->GetError());
    Open(std::make_shared<const std::string>(answer->downloadHandler->GetData()));
    return true;
}

// False while the thread still looks at the file.
bool VideoPlayer::TakeProperties(bool waits) {
    VideoDecoder* video = stream->Open(waits);
    if (!video) return false;
    width = video->width, height = video->height;
    frameRate = video->frameRate, frameCount = video->frameCount;
    // 250 pictures at 25 a second last 10 seconds. A longer sound prolongs that, and the last
    // picture stays meanwhile.
    length = static_cast<double>(frameCount) / frameRate;
    if (!video->sound.empty()) {
        // The decoder itself does not need the bytes of the sound, so they are taken out of it.
        sound = AudioClip::FromBytes(std::exchange(video->sound, {}));
        if (!sound) throw std::runtime_error("damaged sound");
        length = std::max(length, static_cast<double>(sound->GetLength()));
    }
    // The time may have been set before the length was known.
    time = std::min(time, length);
    return true;
}

// Playing.

void VideoPlayer::Play() {
    if (isPlaying) return;
    // At the end, playing starts over.
    if (isPrepared && time >= length) SetTime(0);
    Prepare();
    // Without anything to open, the player does not count as playing.
    isPlaying = stream || request;
    // Keeps the next `Advance` from adding a frame that passed before the start. An unprepared
    // player needs no such mark, as the step that prepares it does not advance.
    isFresh = isPrepared;
    // Otherwise `Step` does this once the first picture is there.
    if (isPrepared) Begin();
}

void VideoPlayer::Begin() {
    PlaySound();
    Raise(started, this);
}

void VideoPlayer::PlaySound() {
    if (!sound) return;
    if (!speaker) speaker = GetComponent<AudioSource>();
    if (!speaker) speaker = sceneObject->AddComponent<AudioSource>();
    speaker->SetClip(sound.Get());
    speaker->loop = false;
    speaker->Stop();
    // A sound shorter than the pictures stays silent for the rest.
    if (time >= sound->GetLength()) return;
    speaker->Play();
    speaker->SetTime(static_cast<float>(time));
}

void VideoPlayer::Pause() {
    isPlaying = false;
    if (IsHeard()) speaker->Pause();
}

void VideoPlayer::Stop() {
    // Comes first, since `SetTime` would start the sound again in a playing video.
    Pause();
    SetTime(0);
}

void VideoPlayer::SetTime(double seconds) {
    // Compared below, so that the stream only has to jump if another picture is due.
    const int64_t shown = GetFrame();
    time = seconds > 0 ? seconds : 0; // 0 for NaN, too
    // Until then the time is only noted, and `TakeProperties` limits it later.
    if (!isPrepared) return;
    time = std::min(time, length);
    if (GetFrame() != shown) stream->GoTo(GetFrame());
    if (isPlaying) PlaySound();
}

int64_t VideoPlayer::GetFrame() const {
    // Picture 3 divided by the rate and multiplied again may come out just below 3, and would
    // count as 2.
    constexpr double rounding = 1e-3; // of times that were worked out from a picture's number
    return std::clamp<int64_t>(Maths::Saturate<int64_t>(time * frameRate + rounding), 0, std::max<int64_t>(frameCount - 1, 0));
}

void VideoPlayer::SetFrame(int64_t number) {
    // Before the properties are known there is no rate to divide by, so the call does nothing.
    if (frameCount) SetTime(static_cast<double>(number) / frameRate);
}

void VideoPlayer::SetTargetTexture(RenderTexture* target) {
    targetTexture = target;
    if (texture) CopyPicture();
}

// The sound tells the time, since ears notice more than eyes.
void VideoPlayer::Advance() {
    if (IsHeard() && speaker->IsPlaying())
        time = speaker->GetTime();
    else if (!isFresh)
        time += Time::GetUnscaledDeltaTime();
    // After a step in a paused application, the next one without sound does not add its frame time
    // either.
    isFresh = Application::isPaused;
    // The time stays at the end, where `GetFrame` gives the last picture and `Play` begins anew.
    if (time < length) return;
    time = length;
    isPlaying = false;
}

void VideoPlayer::ShowPicture() {
    // Made once the size is known, and kept until `Close`.
    if (!texture) {
        texture = New<Texture2D>(width, height, TextureFormat::RGBA32, false);
        texture->wrapMode = TextureWrapMode::Clamp;
    }
    texture->SetRawTextureData(std::as_bytes(std::span(pixels)));
    texture->Apply(false);
    CopyPicture();
}

void VideoPlayer::CopyPicture() const {
    if (targetTexture) Graphics::Blit(texture.Get(), targetTexture.Get());
}

void VideoPlayer::Step() {
    const bool waits = Time::captureFramerate > 0; // so that runs repeat exactly
    // A decoder without pictures raises, so a `frameCount` of 0 means that the properties have not
    // been taken yet.
    if (!HasFile() || (!frameCount && !TakeProperties(waits))) return;
    if (isPlaying && isPrepared) Advance();
    // Without a picture the step ends here, so the player remains unprepared until the first one
    // arrives.
    if (!stream->Take(GetFrame(), pixels, waits)) return;
    ShowPicture();
    if (std::exchange(isPrepared, true)) return;
    Raise(prepareCompleted, this);
    // A handler may have closed or paused the player, so both are looked at again.
    if (isPrepared && isPlaying) Begin();
}

void VideoPlayer::StepAll() {
    static std::vector<Ref<VideoPlayer>> now; // events may bring some and end others
    now.assign(players.begin(), players.end());
    for (const Ref<VideoPlayer>& player : now) {
        // An earlier player's events may have destroyed this one.
        if (!player) continue;
        try {
            player->Step();
        } catch (const std::exception& error) {
            const std::string file = player->source == VideoSource::Url ? player->url : player->clip ? player->clip->name : "";
            // Leaves neither stream nor request, so later steps end at `HasFile` and the error is
            // not logged each frame.
            player->Close();
            Debug::LogError("[VideoPlayer]" + file + ", " + error.what(), player.Get());
        }
    }
    // The list is static and would otherwise hold its references until the next call.
    now.clear();
}

} // namespace Engine::Video
