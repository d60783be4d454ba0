#include "Runtime/Fonts/Faces/FontLibrary.h"
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include <cassert>
#include <ft2build.h>
#include <utility>
#include FT_BITMAP_H
#include FT_MODULE_H

static constexpr size_t kAlignment = 16;

// A damaged font may ask for any amount of memory, so running out is no fatal error here: FreeType handles null.
static void* FreeTypeAlloc(FT_Memory, long size) {
    return LabeledMalloc(size_t(size), kAlignment, MemLabel::Font, kNullWhenOutOfMemory);
}
static void FreeTypeFree(FT_Memory, void* block) { LabeledFree(block, MemLabel::Font); }
static void* FreeTypeRealloc(FT_Memory, long, long newSize, void* block) {
    return LabeledRealloc(block, size_t(newSize), kAlignment, MemLabel::Font, kNullWhenOutOfMemory);
}

namespace FontLibrary {
static FT_Library s_Library;
static FT_Memory s_Memory; // the library refers to it, so it is freed later
static FT_Bitmap s_ConvertedBitmap;

// These two replace FreeType's functions of the same names, which allocate with malloc.
static FT_Error FT_Init_FreeType(FT_Library& library, const FT_MemoryRec_& record) {
    void* block = FreeTypeAlloc(nullptr, sizeof(record));
    if (!block) {
        ReportError("FT_Init_FreeType: cannot allocate memory manager");
        return FT_Err_Unimplemented_Feature;
    }
    s_Memory = new (block) FT_MemoryRec_(record);
    if (const FT_Error error = FT_New_Library(s_Memory, &library)) {
        FreeTypeFree(nullptr, std::exchange(s_Memory, nullptr));
        return error;
    }
    FT_Add_Default_Modules(library);
    return FT_Err_Ok;
}

static void FT_Done_FreeType(FT_Library library) {
    FT_Done_Library(library);
    FreeTypeFree(nullptr, std::exchange(s_Memory, nullptr));
}

void Start() {
    FT_Bitmap_New(&s_ConvertedBitmap);
    if (FT_Init_FreeType(s_Library, {nullptr, FreeTypeAlloc, FreeTypeFree, FreeTypeRealloc}))
        ReportError("Could not initialize FreeType");
}

void Stop() {
    if (!s_Library) return;
    FT_Bitmap_Done(s_Library, &s_ConvertedBitmap);
    FontLibrary::FT_Done_FreeType(std::exchange(s_Library, nullptr));
}

FT_Library Get() {
    assert(IsMainThread());
    return s_Library;
}
FT_Bitmap& GetConvertedBitmap() { return s_ConvertedBitmap; }
} // namespace FontLibrary
