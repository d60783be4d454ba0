#pragma once

namespace Gles {
/// What the screen shows of a view that is drawn with OpenGL ES. The storage is that of a renderbuffer: the screen
/// shows it as it was when it was last presented.
struct Layer {
    int width = 0, height = 0; // pixels: set them before the renderbuffer takes them
    bool color32 = true;       // or 16 bits

    unsigned renderbuffer = 0; // 0 for none
    int presented = 0;         // how often
};
} // namespace Gles
