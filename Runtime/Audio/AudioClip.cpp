#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioDownload.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Transfer/ResourceImage.h"
#include "Runtime/Transfer/Transfer.h"

using SoundKit::Result;
using SoundKit::SoundType;

template <class Kind> void AudioClip::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(4);
    if constexpr (Kind::kIsWriting && requires { transfer.buildTarget; }) {
        if (WritesShortAudioLayout(transfer)) {
            transfer.Transfer(int32_t(GetLengthInSamples()), "m_Length");
            transfer.Transfer(m_Is3D, "m_3D");
            if (transfer.buildTarget == kAlignedShortAudioBuildTarget) transfer.Align();
            return TransferAudioData(transfer);
        }
    }
    transfer.Transfer(m_Format.sampleFormat, "m_Format", kReadOnlyField);
    transfer.Transfer(m_Format.type, "m_Type", kReadOnlyField);
    transfer.Transfer(m_Is3D, "m_3D", kReadOnlyField);
    transfer.Transfer(m_UseHardware, "m_UseHardware", kReadOnlyField);
    transfer.Align();
    transfer.Transfer(m_LoadMode, "m_Stream", kReadOnlyField);
    TransferAudioData(transfer);
}

template <class Kind> void AudioClip::TransferAudioData(Kind& transfer) {
    if constexpr (std::is_same_v<Kind, StreamReadTransfer>) {
        ReleaseSounds(); // streams read from the bytes that are about to be replaced
        m_Resource.reset();
        if (const ResourceImage* image = transfer.GetResourceImage(kResS);
            image && m_LoadMode == AudioLoadMode::Streamed) {
            m_Resource = {image->path};
            transfer.ReadValue(m_Resource->size);
            transfer.ReadValue(m_Resource->offset);
            m_AudioData.clear();
            return;
        }
    }
    const bool isCopied = std::is_same_v<Kind, StreamWriteTransfer> && m_AudioData.empty();
    if (isCopied) FetchAudioData();
    transfer.Transfer(m_AudioData, "m_AudioData", kReadOnlyField);
    transfer.Align();
    if (isCopied) m_AudioData = decltype(m_AudioData)();
}
IMPLEMENT_TRANSFER(AudioClip)

/// Fills m_AudioData, so that a copy of the clip can be written whose bytes lie in a side file or were freed.
void AudioClip::FetchAudioData() {
    std::unique_ptr<SoundKit::File> file;
    if (m_Resource && OpenFileRange(m_Resource->path, m_Resource->offset, m_Resource->size, file) == Result::Ok) {
        size_t count;
        m_AudioData.resize(m_Resource->size);
        file->Read(m_AudioData, count);
    } else if (m_Sound) {
        const std::vector<uint8_t> bytes = m_Sound->MakeFile();
        m_AudioData.assign(bytes.begin(), bytes.end());
    }
}

SoundType GetAudioTypeFromExtension(std::string_view extension) {
    using enum SoundType;
    constexpr std::pair<std::string_view, SoundType> kTypes[] = {{"ogg", OggVorbis}, {"mp2", MPEG}, {"mp3", MPEG},
                                                                 {"wav", WAV},       {"it", IT},    {"xm", XM},
                                                                 {"s3m", S3M},       {"mod", MOD}};
    for (const auto& [known, type] : kTypes)
        if (known == extension) return type;
    return Unknown;
}

bool IsStreamableAudioExtension(std::string_view extension) {
    const SoundType type = GetAudioTypeFromExtension(extension);
    return type != SoundType::Unknown && type != SoundType::OggVorbis;
}

// ---- life

void AudioClip::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!(mode & kAwakeThreadedPartHasRun) && !m_IsLoaded) LoadSound();
}

void AudioClip::ReleaseMainThreadResources() {
    ReleaseSounds();
    m_AudioData = decltype(m_AudioData)();
    if (AudioDownload* download = std::exchange(m_Download, nullptr)) download->Release();
}

size_t AudioClip::GetExtraMemoryUsed() const { return m_AudioData.size() + (m_Sound ? m_Sound->GetMemoryUsed() : 0); }

bool AudioClip::InitFromMemory(std::span<const uint8_t> oggVorbis) {
    ReleaseSounds();
    m_AudioData.assign(oggVorbis.begin(), oggVorbis.end());
    m_Is3D = m_UseHardware = false;
    m_LoadMode = AudioLoadMode::Compressed;
    m_Format = {SoundType::OggVorbis, SoundKit::SampleFormat::PCM16};
    return LoadSound();
}

bool AudioClip::InitFromWWW(AudioDownload& download, bool stream, bool compressed, SoundType type) {
    const std::string_view url = download.GetUrl(), path = url.substr(0, url.find_first_of("?#"));
    const std::string extension = ToLower(GetPathNameExtension(path));
    if (type == SoundType::Unknown) type = GetAudioTypeFromExtension(extension);
    if (type == SoundType::Unknown) {
        ReportErrorAbout(GetInstanceID(),
                         "Unable to determine the audio type from the URL (%s) . Please specify the type.",
                         download.GetUrl());
        return false;
    }
    if (stream && IsTrackerType(type)) {
        ReportErrorAbout(GetInstanceID(), "Tracker files (XM/IT/MOD/S3M) cannot be streamed in realtime but must be "
                                          "fully downloaded before they can play.");
        return false;
    }
    if (type == SoundType::OggVorbis) {
        ReportErrorAbout(GetInstanceID(), "Streaming of '%s' on this platform is not supported", extension.c_str());
        return false;
    }
    download.Retain();
    ReleaseMainThreadResources();
    m_Download = &download;
    m_Format.type = type;
    m_StreamsDownload = stream;
    m_KeepsDownloadCompressed = compressed;
    LoadSound();
    return true;
}

// ---- sounds

uint32_t AudioClip::GetFMODMode() const {
    const uint32_t mode = SoundKit::kCustomRolloff | SoundKit::kLoop | (m_Is3D ? SoundKit::k3D : SoundKit::k2D);
    if (m_Download || m_Resource) return mode | SoundKit::kCreateStream;
    if (m_LoadMode == AudioLoadMode::Decoded) return mode;
    const SoundType type = m_Format.type;
    const bool canStayCompressed = IsTrackerType(type) || type == SoundType::AIFF || type == SoundType::MPEG ||
                                   type == SoundType::WAV || type == SoundType::XMA;
    return mode | (canStayCompressed ? SoundKit::kCreateCompressed : SoundKit::kCreateStream);
}

bool AudioClip::IsRemadeForEachPlayback() const { return m_StreamsDownload || m_UseHardware; }

Result AudioClip::OpenSound(std::unique_ptr<SoundKit::Sound>& sound) {
    if (m_Download) {
        if (!m_StreamsDownload && !IsDownloadDone(*m_Download)) return Result::NotReady;
        return AudioManager::CreateStreamFromWWW(*m_Download, m_Is3D, m_Format, m_StreamsDownload,
                                                 m_KeepsDownloadCompressed, sound);
    }
    std::unique_ptr<SoundKit::File> file;
    if (m_Resource) {
        const Result result = OpenFileRange(m_Resource->path, m_Resource->offset, m_Resource->size, file);
        if (result != Result::Ok) return result;
    } else if (m_AudioData.empty()) {
        return Result::NotReady;
    } else {
        file = SoundKit::OpenMemoryFile(m_AudioData);
    }
    return AudioManager::CreateSound(std::move(file), GetFMODMode(), m_Format, sound);
}

std::unique_ptr<SoundKit::Sound> AudioClip::CreateSound() {
    std::unique_ptr<SoundKit::Sound> sound;
    const Result result = OpenSound(sound);
    if (result != Result::Ok && result != Result::NotReady && !std::exchange(m_HasReportedFailure, true))
        ReportErrorAbout(GetInstanceID(), "The audio clip \"%s\" can't be played and stays silent. %s", GetName(),
                         GetErrorText(result));
    return sound;
}

bool AudioClip::LoadSound() {
    ReleaseSounds();
    m_Sound = CreateSound();
    if (!m_Sound) return false;
    m_IsLoaded = true;

    m_IsStream = GetFMODMode() & SoundKit::kCreateStream; // the mode follows from the stored type, which changes below
    const SoundKit::SoundFormat stored = std::exchange(m_Format, m_Sound->GetFormat());
    if (stored.type != SoundType::Unknown) m_Format.type = stored.type;
    if (stored.sampleFormat != SoundKit::SampleFormat::None) m_Format.sampleFormat = stored.sampleFormat;

    if (!m_IsStream)
        m_AudioData = decltype(m_AudioData)();
    else if (m_UseHardware)
        m_Sound.reset();
    else if (!m_StreamsDownload)
        m_Streams.push_back({std::move(m_Sound), {}, 0});
    return true;
}

void AudioClip::ReleaseSounds() {
    m_Streams.clear();
    m_Sound.reset();
    m_IsLoaded = false;
}

void AudioClip::Reload() {
    if (m_Download || m_Resource || !m_AudioData.empty())
        LoadSound();
    else if (IsPersistent())
        GetPersistentManager().ReloadFromDisk(*this);
}

void AudioClip::SetThreeD(bool is3D) {
    m_Is3D = is3D;
    const uint32_t mode = is3D ? SoundKit::k3D : SoundKit::k2D;
    if (m_Sound) m_Sound->SetMode(mode);
    for (const StreamInstance& stream : m_Streams) stream.channel.SetMode(mode);
}

// ---- playing

bool AudioClip::EnsureSoundReady() { return !m_Download || m_IsLoaded || LoadSound(); }

AudioClip::StreamInstance* AudioClip::GetFreeStreamInstance() {
    for (StreamInstance& stream : m_Streams) {
        if (stream.channel.IsPlaying()) continue;
        if (auto* source = DynamicCast<AudioSource>(InstanceIDMap::Find(stream.source)))
            source->ReleaseChannel(stream.channel);
        return &stream;
    }
    std::unique_ptr<SoundKit::Sound> sound = CreateSound();
    return sound ? &m_Streams.emplace_back(StreamInstance{std::move(sound), {}, 0}) : nullptr;
}

SoundKit::Channel AudioClip::CreateChannel(AudioSource& source) {
    if (!m_IsLoaded && !(m_Download && LoadSound())) return {};
    const auto play = [&](SoundKit::Sound& sound) {
        const SoundKit::Channel channel = GetAudioManager().PlaySound(sound, true, source.GetPriority());
        channel.SetMode(m_Is3D ? SoundKit::k3D : SoundKit::k2D);
        return channel;
    };
    if (!m_IsStream) return play(*m_Sound);
    if (IsRemadeForEachPlayback()) {
        m_Sound = CreateSound();
        return m_Sound ? play(*m_Sound) : SoundKit::Channel();
    }
    StreamInstance* stream = GetFreeStreamInstance();
    if (!stream) return {};
    stream->source = source.GetInstanceID();
    stream->channel = play(*stream->sound);
    return stream->channel;
}
