#pragma once
#include "Platform/Sound/Channel.h"
#include "Platform/Sound/Sound.h"
#include "Runtime/Objects/NamedObject.h"
#include <optional>

class AudioDownload;
class AudioSource;

/// How a clip is kept in memory. Stored clips hold these numbers.
enum class AudioLoadMode : int32_t {
    Decoded,    // decoded when it loads: takes the most memory, and the least work during playback
    Compressed, // kept in memory as stored, and decoded during playback
    Streamed    // read from a side file during playback; the same as Compressed if there is none
};

/// A sound: the bytes of a WAV, AIFF, Ogg Vorbis, MPEG or tracker file, from a serialized file, its side file or a
/// download. One that can't be decoded is reported once, and plays nothing.
class AudioClip : public NamedObject {
    ENGINE_CLASS(AudioClip, NamedObject, 83)
public:
    /// Copies the bytes. The clip is 2D, and decoded during playback.
    bool InitFromMemory(std::span<const uint8_t> oggVorbis);
    /// Returns true even if too little has arrived to be played: every Play tries again.
    bool InitFromWWW(AudioDownload& download, bool stream, bool compressed, SoundKit::SoundType type);

    bool Is3D() const { return m_Is3D; }
    void SetThreeD(bool is3D);
    const SoundKit::SoundFormat& GetFormat() const { return m_Format; }
    int64_t GetLengthInSamples() const { return m_Format.length; } // per channel
    uint32_t GetFMODMode() const;
    size_t CountStreamInstances() const { return m_Streams.size(); }

    bool EnsureSoundReady();
    SoundKit::Channel CreateChannel(AudioSource& source); // paused; an empty handle when there is nothing to play

    bool LoadSound();
    void ReleaseSounds();
    void Reload();

    void AwakeAfterThreadedLoad() override { LoadSound(); }
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override;

private:
    struct ResourceReference {
        std::string path;
        uint32_t offset = 0, size = 0;
    };
    /// A stream plays on one channel at a time, so there is one for each simultaneous playback.
    struct StreamInstance {
        std::unique_ptr<SoundKit::Sound> sound;
        SoundKit::Channel channel;
        InstanceID source = 0;
    };
    template <class Kind> void TransferAudioData(Kind& transfer);
    void FetchAudioData();
    std::unique_ptr<SoundKit::Sound> CreateSound();
    SoundKit::Result OpenSound(std::unique_ptr<SoundKit::Sound>& sound);
    bool IsRemadeForEachPlayback() const;
    StreamInstance* GetFreeStreamInstance();

    SoundKit::SoundFormat m_Format; // type and sample format are stored; the rest is read from the sound
    bool m_Is3D = true, m_UseHardware = false;
    AudioLoadMode m_LoadMode = AudioLoadMode::Decoded;
    Vector<uint8_t, MemLabel::AudioData> m_AudioData; // freed once the sound has its own copy
    std::optional<ResourceReference> m_Resource;
    AudioDownload* m_Download = nullptr; // holds a reference, see AudioDownload::Retain
    bool m_StreamsDownload = false, m_KeepsDownloadCompressed = false;

    bool m_IsLoaded = false, m_IsStream = false, m_HasReportedFailure = false;
    std::unique_ptr<SoundKit::Sound> m_Sound; // null if m_Streams holds the sounds
    Vector<StreamInstance, MemLabel::Audio> m_Streams;
};

SoundKit::SoundType GetAudioTypeFromExtension(std::string_view lowerCaseExtension);
bool IsStreamableAudioExtension(std::string_view lowerCaseExtension);
