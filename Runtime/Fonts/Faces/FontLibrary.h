#pragma once

struct FT_Bitmap_;
struct FT_LibraryRec_;

/// The one FreeType library, on the engine's memory. All faces are closed before it stops. Main thread only.
namespace FontLibrary {
void Start();
void Stop();
FT_LibraryRec_* Get();            // null when it could not start: then no face opens
FT_Bitmap_& GetConvertedBitmap(); // reused for every glyph that needs converting to 8 bits
} // namespace FontLibrary
