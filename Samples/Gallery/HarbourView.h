#pragma once
#include "Samples/Gallery/Brush.h"
#include "Samples/Gallery/GalleryShape.h"
#include "Samples/Gallery/Hour.h"

class RenderTexture;

/// The large picture: the level's own harbour, as it is right now.
class HarbourView {
public:
    HarbourView();
    Texture* Draw(Brush& brush, Hour hour, float time);

private:
    void DrawWater(Brush& brush, Hour hour, float time);
    void DrawExhibits(Brush& brush, Hour hour, float time);
    void DrawLamp(Brush& brush, const Matrix4x4f& place, Hour hour);

    RenderTexture* m_Canvas;
    Texture* m_Skies[4] = {}; // once they were seen
    Texture* m_Waves;
    GalleryShape m_Backdrop, m_Sea, m_Hull, m_Sails, m_Rock, m_Tower, m_RedBands;
};
