#pragma once
#include "Samples/Gallery/HarbourView.h"

/// The gallery: a wall of pictures above a polished floor, and two plinths.
class Room {
public:
    Room();
    void Draw(Hour hour, float time);

private:
    void LightLamps(bool isMirrored);
    void DrawFloor(float time);
    void DrawWalls();
    void DrawPlinths(float time);
    void DrawCrystal(float time);
    void DrawCaseEdges();

    struct Picture {
        GalleryShape canvas;
        Texture* texture;
    };

    Brush m_Brush;
    HarbourView m_Harbour;
    Texture *m_Parquet, *m_RoomAround, *m_HarbourPicture = nullptr;
    Picture m_Pictures[4];
    GalleryShape m_LargeCanvas, m_Floor, m_Wall, m_Skirting, m_Frames, m_Mounts, m_Plinths, m_Ball, m_Case;
};
