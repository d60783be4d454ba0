/*
 * Multiplies memory pages by page size once; 4294967296 bytes give 4096, a negative product 0.
 */
#include "Platform/App/System/PhysicalMemory.h"
#include <cstdint>
#include <unistd.h>

int GetPhysicalMemoryMB() {
    static const int64_t bytes = int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
    return bytes > 0 ? int(bytes >> 20) : 0;
}
