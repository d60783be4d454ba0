#pragma once
#include "Runtime/Images/Blit/PixelLayout.h"

/// Converts pixels between two layouts of integers. Channels keep their high bits: a wider channel gets zeros below
/// them. Pixels without alpha become opaque. Rows must not overlap.
class PixelConverter {
public:
    PixelConverter(const PixelLayout& destination, const PixelLayout& source);

    void ConvertRow(uint8_t* destination, const uint8_t* source, int count) const;

private:
    /// Shifts bits from the source to the destination. Channels with the same shift share one.
    struct Move {
        uint32_t mask;   // the bits that it writes
        int left, right; // shift distances, of which at least one is 0
    };

    void AddChannel(uint32_t source, uint32_t destination, bool repeatBits = false);
    void AddMove(uint32_t mask, int left);
    bool FindShuffle();
    void ConvertBlock(uint8_t* destination, const uint8_t* source) const;

    int m_SourceBytes, m_DestinationBytes; // per pixel
    int m_MoveCount = 0;
    Move m_Moves[12];
    uint32_t m_Opaque = 0;                    // bits that are set in every pixel: alpha, if the source has none
    uint32_t m_GreyMask = 0, m_GreyAlpha = 0; // the destination's masks, if colours are mixed into one grey channel

    /// If the conversion only moves whole bytes, one shuffle converts four pixels.
    bool m_CanShuffle;
    uint8_t m_Shuffle[16]; // for each byte of the destination, the index of its source byte
    uint8_t m_Set[16];     // m_Opaque for four pixels
};
