#pragma once
#include "Platform/Sound/Reverb.h"

/// Stored filters and zones hold these numbers.
enum class ReverbPreset : int32_t {
    Off,
    Generic,
    PaddedCell,
    Room,
    Bathroom,
    LivingRoom,
    StoneRoom,
    Auditorium,
    ConcertHall,
    Cave,
    Arena,
    Hangar,
    CarpetedHallway,
    Hallway,
    StoneCorridor,
    Alley,
    Forest,
    City,
    Mountains,
    Quarry,
    Plain,
    ParkingLot,
    SewerPipe,
    Underwater,
    Drugged,
    Dizzy,
    Psychotic,
    User
};

const SoundKit::ReverbProperties* FindReverbPreset(ReverbPreset preset); // null for User and for unknown numbers
