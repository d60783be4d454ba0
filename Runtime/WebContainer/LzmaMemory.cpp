#include "Runtime/WebContainer/LzmaMemory.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Threads/Mutex.h"

static constexpr size_t kDictionarySize = 8388608;
static constexpr size_t kDecoderExtra = 4096; // some versions of the decoder add a little to the dictionary

static Mutex s_Lock;
static void* s_Dictionary;
static bool s_DictionaryInUse;

static void* Allocate(size_t size) { return LabeledMalloc(size, 16, MemLabel::File, kNullWhenOutOfMemory); }

void* LzmaAlloc(size_t size) {
    if (size >= kDictionarySize && size <= kDictionarySize + kDecoderExtra) {
        AutoLock lock(s_Lock);
        if (!s_Dictionary) s_Dictionary = Allocate(kDictionarySize + kDecoderExtra);
        if (s_Dictionary && !s_DictionaryInUse) {
            s_DictionaryInUse = true;
            return s_Dictionary;
        }
    }
    return Allocate(size);
}

void LzmaFree(void* memory) {
    {
        AutoLock lock(s_Lock);
        if (memory && memory == s_Dictionary) {
            s_DictionaryInUse = false;
            return;
        }
    }
    LabeledFree(memory, MemLabel::File);
}

void FreeSharedLzmaDictionary() {
    AutoLock lock(s_Lock);
    if (s_DictionaryInUse) return; // by a download that outlives the engine: better kept than pulled away
    LabeledFree(s_Dictionary, MemLabel::File);
    s_Dictionary = nullptr;
}
