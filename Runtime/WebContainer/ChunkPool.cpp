#include "Runtime/WebContainer/ChunkPool.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Threads/Mutex.h"

static Mutex s_SparesLock;
static uint8_t* s_Spares[4];
static int s_SpareCount;

ChunkBuffer AcquireChunkBuffer() {
    {
        AutoLock lock(s_SparesLock);
        if (s_SpareCount) return ChunkBuffer(s_Spares[--s_SpareCount]);
    }
    return ChunkBuffer(static_cast<uint8_t*>(LabeledNew(kChunkSize, MemLabel::File)));
}

void ReleaseChunkBuffer::operator()(uint8_t* buffer) const {
    {
        AutoLock lock(s_SparesLock);
        if (s_SpareCount < int(std::size(s_Spares))) {
            s_Spares[s_SpareCount++] = buffer;
            return;
        }
    }
    LabeledFree(buffer, MemLabel::File);
}

void FreeSpareChunkBuffers() {
    AutoLock lock(s_SparesLock);
    while (s_SpareCount) LabeledFree(s_Spares[--s_SpareCount], MemLabel::File);
}
