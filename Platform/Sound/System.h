#pragma once
#include "Platform/Sound/Channel.h"
#include "Platform/Sound/Mixing/ChannelState.h"
#include "Platform/Sound/Output.h"
#include <optional>
#include <vector>

namespace SoundKit {
class Reverb;
class Streamer;
class Unit;
struct Bus;
struct MixPlan;
struct VoicePlan;

enum class SpeakerMode : int32_t { Raw = 0, Mono = 1, Stereo = 2, MatrixSurround = 7 };

/// The sound engine: 100 channels, a tree of groups with units, one listener, and reverb zones.
///
///     System system;
///     system.Init({});
///     Channel channel;
///     system.PlaySound(*sound, false, kDefaultPriority, channel);
///     channel.Set3DAttributes(position, velocity);
///     system.Update(); // once a frame: hands the mixer all that has changed
///
/// It and all its objects belong to one thread. Groups and reverbs must be destroyed before it closes. With a device,
/// the mixer and the decoding of streams have a thread each. Without one, Update mixes for the time that has passed and
/// drops the result, so that sounds still end and the clock still runs.
class System {
public:
    struct Settings {
        SessionCategory session = SessionCategory::Ambient;
        int debugLevel = 0;       // above 0, it prints which output it uses
        bool isProfiling = false; // it prints the most channels and buses in use when it closes
    };
    /// Returns the channel's gain at a distance; it is clamped to 0 to 1.
    using RolloffCallback = float (*)(Channel channel, float distance);
    using DeviceListCallback = Result (*)(System& system);

    /// For tests and tools: systems that start while this is set have no output, and mix only in Render.
    static inline bool rendersOnRequest = false;

    System();
    ~System();

    // Before Init
    int CountDrivers() const { return m_Output.CountDevices(); }
    SpeakerMode GetDriverSpeakerMode() const { return SpeakerMode::Stereo; } // the driver spreads it over more speakers
    void SetNoSoundOutput(bool noSound) { m_IsNoSound = noSound; }
    Result SetSpeakerMode(SpeakerMode mode); // mono or stereo
    Result SetDSPBufferSize(int frames);     // block length: 16 to 4096, rounded up to an even number

    Result Init(const Settings& settings); // OutputFailed means that it runs, but without a device
    void Close();                          // stops all channels; Init may follow
    bool IsRunning() const { return bool(m_Mixer); }
    Result OpenDefaultDriver(); // call it after the devices have changed

    // Both are called on the system's own thread, inside Update.
    void SetDeviceListCallback(DeviceListCallback callback) { m_DeviceListCallback = callback; }
    void Set3DRolloffCallback(RolloffCallback callback) { m_RolloffCallback = callback; }

    void Set3DSettings(float dopplerScale, float rolloffScale);
    void Set3DListenerAttributes(const Listener& listener) { m_Listener = listener; }
    ChannelGroup& GetMasterChannelGroup() { return *m_Master; }
    void SetReverbGroup(ChannelGroup& group) { m_ReverbGroup = &group; } // which plays what comes back from the zones

    /// When all channels are taken, the least important one is stopped: of equals the quietest, but one that loops or
    /// lasts for 10 seconds only while there are fewer than 20 others. If even that is more important than the new one,
    /// the result is NoFreeChannel.
    Result PlaySound(Sound& sound, bool paused, int priority, Channel& channel);
    Result PlayDSP(DSP& dsp, bool paused, int priority, Channel& channel);

    void Update();
    uint64_t GetDSPClock() const; // frames mixed since Init, in whole blocks
    int GetDSPBufferSize() const { return m_BlockFrames; }
    /// Interleaved stereo, from a system without a device. Any one thread may call it, which is then the mixer's.
    void Render(std::span<float> samples);

private:
    friend class Channel;
    friend class ChannelGroup;
    friend class DSP;
    friend class Reverb;
    friend class Sound;

    ChannelState* FindChannel(int index, uint32_t serial);
    int FindLeastImportantChannel() const;
    Result TakeChannel(bool paused, int priority, Channel& channel);
    void FreeChannel(ChannelState& state);
    void Cue(ChannelState& state, int64_t frame);
    void StopChannelsOf(const Sound& sound);
    void StopChannelsOf(const DSP& dsp);

    void AddGroup(ChannelGroup& group) { m_Groups.push_back(&group); }
    void RemoveGroup(ChannelGroup& group);
    void GiveBus(ChannelGroup& group, const Unit* unit = nullptr);
    void EndBus(ChannelGroup& group);
    void TakeFromEndingBuses(const std::shared_ptr<Unit>& unit);
    ChannelGroup* GetParentOf(const ChannelGroup& group) const;
    void AddReverb(Reverb& reverb);

    void WatchDevices();
    void MixElapsedTime();

    // SystemPlanning.cpp
    struct Route {
        int bus;
        float gainToBus, gainToOutput;
        bool busSends = false; // to the reverb zones, in place of its voices
    };
    struct Placement {
        PanGains gains;
        float loudness = 1; // the share that the distance leaves
        float dopplerShift = 1;
    };
    void PublishPlan();
    void EndIdleBuses();
    Route PlanRoute(ChannelGroup& group, MixPlan& plan);
    void PlanEndingBuses(MixPlan& plan);
    void PlanReverb(MixPlan& plan);
    Placement PlaceChannel(ChannelState& state, int channels);
    void PlanVoice(int index, const Route& route, float reverbSend, VoicePlan& voice);

    Settings m_Settings;
    SpeakerMode m_SpeakerMode = SpeakerMode::Stereo;
    int m_BlockFrames = 512;
    bool m_IsNoSound = false, m_RendersOnRequest = false;
    DeviceListCallback m_DeviceListCallback = nullptr;
    RolloffCallback m_RolloffCallback = nullptr;
    float m_DopplerScale = 1, m_RolloffScale = 1;
    Listener m_Listener;

    ChannelState m_Channels[kMaxChannels];
    uint32_t m_LastSerial = 0;
    std::vector<ChannelGroup*> m_Groups, m_GroupsWithBus;
    /// The bus of a group that was destroyed or lost its units. It fades out, with the sounds that broke off in it.
    struct EndingBus {
        std::shared_ptr<Bus> bus, parent; // the parent's units, such as a listener's filters, still apply
        std::vector<std::shared_ptr<Unit>> units;
        std::optional<uint64_t> planClock = {}; // the DSP clock when it was first planned
    };
    std::vector<EndingBus> m_EndingBuses;
    std::unique_ptr<ChannelGroup> m_Master;
    ChannelGroup* m_ReverbGroup = nullptr; // null stands for the master
    std::vector<Reverb*> m_Reverbs;
    std::shared_ptr<Unit> m_Reverberator;

    std::unique_ptr<Streamer> m_Streamer;
    std::unique_ptr<Mixer> m_Mixer; // null while it is closed
    Output m_Output;
    int m_DeviceCount = 0;
    double m_LastTime = 0, m_FramesOwed = 0; // used while there is no device
    size_t m_MostChannels = 0, m_MostBuses = 0;
};
} // namespace SoundKit
