#include "Runtime/Audio/ReverbPresets.h"
#include <iterator>

using SoundKit::ReverbProperties;

static constexpr ReverbProperties Environment(int number, float environmentDiffusion, int roomHF, float decayTime,
                                              float decayHFRatio, int reflections, float reflectionsDelay, int reverb,
                                              float reverbDelay, float diffusion, float density) {
    return {.environment = number,
            .environmentDiffusion = environmentDiffusion,
            .room = -1000,
            .roomHF = roomHF,
            .decayTime = decayTime,
            .decayHFRatio = decayHFRatio,
            .reflections = reflections,
            .reflectionsDelay = reflectionsDelay,
            .reverb = reverb,
            .reverbDelay = reverbDelay,
            .diffusion = diffusion,
            .density = density,
            .flags = 0x3F};
}

/// The standard environments of game audio, in the order of ReverbPreset.
static constexpr ReverbProperties ReverbPresets[] = {
    {},                                                                               // Off
    Environment(0, 1, -100, 1.49f, 0.83f, -2602, 0.007f, 200, 0.011f, 100, 100),      // Generic
    Environment(1, 1, -6000, 0.17f, 0.1f, -1204, 0.001f, 207, 0.002f, 100, 100),      // PaddedCell
    Environment(2, 1, -454, 0.4f, 0.83f, -1646, 0.002f, 53, 0.003f, 100, 100),        // Room
    Environment(3, 1, -1200, 1.49f, 0.54f, -370, 0.007f, 1030, 0.011f, 100, 60),      // Bathroom
    Environment(4, 1, -6000, 0.5f, 0.1f, -1376, 0.003f, -1104, 0.004f, 100, 100),     // LivingRoom
    Environment(5, 1, -300, 2.31f, 0.64f, -711, 0.012f, 83, 0.017f, 100, 100),        // StoneRoom
    Environment(6, 1, -476, 4.32f, 0.59f, -789, 0.02f, -289, 0.03f, 100, 100),        // Auditorium
    Environment(7, 1, -500, 3.92f, 0.7f, -1230, 0.02f, -2, 0.029f, 100, 100),         // ConcertHall
    Environment(8, 1, 0, 2.91f, 1.3f, -602, 0.015f, -302, 0.022f, 100, 100),          // Cave
    Environment(9, 1, -698, 7.24f, 0.33f, -1166, 0.02f, 16, 0.03f, 100, 100),         // Arena
    Environment(10, 1, -1000, 10.05f, 0.23f, -602, 0.02f, 198, 0.03f, 100, 100),      // Hangar
    Environment(11, 1, -4000, 0.3f, 0.1f, -1831, 0.002f, -1630, 0.03f, 100, 100),     // CarpetedHallway
    Environment(12, 1, -300, 1.49f, 0.59f, -1219, 0.007f, 441, 0.011f, 100, 100),     // Hallway
    Environment(13, 1, -237, 2.7f, 0.79f, -1214, 0.013f, 395, 0.02f, 100, 100),       // StoneCorridor
    Environment(14, 0.3f, -270, 1.49f, 0.86f, -1204, 0.007f, -4, 0.011f, 100, 100),   // Alley
    Environment(15, 0.3f, -3300, 1.49f, 0.54f, -2560, 0.162f, -229, 0.088f, 79, 100), // Forest
    Environment(16, 0.5f, -800, 1.49f, 0.67f, -2273, 0.007f, -1691, 0.011f, 50, 100), // City
    Environment(17, 0.27f, -2500, 1.49f, 0.21f, -2780, 0.3f, -1434, 0.1f, 27, 100),   // Mountains
    Environment(18, 1, -1000, 1.49f, 0.83f, -10000, 0.061f, 500, 0.025f, 100, 100),   // Quarry
    Environment(19, 0.21f, -2000, 1.49f, 0.5f, -2466, 0.179f, -1926, 0.1f, 21, 100),  // Plain
    Environment(20, 1, 0, 1.65f, 1.5f, -1363, 0.008f, -1153, 0.012f, 100, 100),       // ParkingLot
    Environment(21, 0.8f, -1000, 2.81f, 0.14f, 429, 0.014f, 1023, 0.021f, 80, 60),    // SewerPipe
    Environment(22, 1, -4000, 1.49f, 0.1f, -449, 0.007f, 1700, 0.011f, 100, 100),     // Underwater
    Environment(23, 0.5f, 0, 8.39f, 1.39f, -115, 0.002f, 985, 0.03f, 100, 100),       // Drugged
    Environment(24, 0.6f, -400, 17.23f, 0.56f, -1713, 0.02f, -613, 0.03f, 100, 100),  // Dizzy
    Environment(25, 0.5f, -151, 7.56f, 0.91f, -626, 0.02f, 774, 0.03f, 100, 100),     // Psychotic
};
static_assert(std::size(ReverbPresets) == size_t(ReverbPreset::User));

const ReverbProperties* FindReverbPreset(ReverbPreset preset) {
    return size_t(preset) < std::size(ReverbPresets) ? &ReverbPresets[size_t(preset)] : nullptr;
}
