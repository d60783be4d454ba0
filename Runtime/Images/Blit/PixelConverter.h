#pragma once
#include "Runtime/Images/Blit/PixelLayout.h"

/// Turns pixels from one layout of integers into another. The high bits of each channel stay; what is missing below
/// them is 0. Pixels without alpha become opaque.
class PixelConverter {
public:
    PixelConverter(const PixelLayout& destination, const PixelLayout& source);

    void ConvertRow(uint8_t* destination, const uint8_t* source, int count) const;

private:
    /// Channels that move by the same distance move together.
    struct Move {
        uint32_t mask;   // of the destination
        int left, right; // one of them is 0
    };

    void AddChannel(uint32_t source, uint32_t destination, bool repeatBits = false);
    void AddMove(uint32_t mask, int left);
    bool FindShuffle();
    void ConvertBlock(uint8_t* destination, const uint8_t* source) const;

    int m_SourceBytes, m_DestinationBytes; // of a pixel
    int m_MoveCount = 0;
    Move m_Moves[12];
    uint32_t m_Opaque = 0;                    // what every pixel has set
    uint32_t m_GreyMask = 0, m_GreyAlpha = 0; // the destination, when it wants the colours mixed into one

    /// When only whole bytes move, the processor can move those of four pixels at once.
    bool m_CanShuffle;
    uint8_t m_Shuffle[16]; // which byte of the source goes there
    uint8_t m_Set[16];
};
