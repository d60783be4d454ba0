#pragma once
#include "Runtime/Particles/Modules/ParticleSystemModule.h"

/// Plays the frames of a texture sheet over a particle's life. A frame value runs from 0 up to 1 through the whole
/// sheet, row by row from the top.
struct UVModule : ParticleSystemModule {
    static constexpr const char* kTypeName = "UVModule";
    enum AnimationType : int { kWholeSheet, kSingleRow };
    struct Tiles {
        int x = 1, y = 1;
    };

    MinMaxCurve frameOverTime; // from 0 to 1 through the sheet, or through the row
    int tilesX = 1, tilesY = 1;
    AnimationType animationType = kWholeSheet;
    int rowIndex = 0;
    float cycles = 1; // per lifetime; a whole number
    bool randomRow = true;

    void Validate();
    Tiles GetNumTiles() const { return {tilesX, tilesY}; }
    void Update(const ParticleStorage& particles, float* frames, size_t first, size_t end) const;

    template <class Kind> void Transfer(Kind& transfer) {
        ParticleSystemModule::Transfer(transfer);
        transfer.Transfer(frameOverTime, "frameOverTime");
        transfer.Transfer(tilesX, "tilesX");
        transfer.Transfer(tilesY, "tilesY");
        transfer.Transfer(animationType, "animationType");
        transfer.Transfer(rowIndex, "rowIndex");
        transfer.Transfer(cycles, "cycles");
        transfer.Transfer(randomRow, "randomRow");
        transfer.Align();
    }
};
