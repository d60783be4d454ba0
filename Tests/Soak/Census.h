#pragma once
#include <map>
#include <string>

/// How many the process holds of everything that can leak, by name: "blocks under Texture", "objects of Mesh",
/// "GL buffers" (see WatchGLNames), "threads". Names that begin with "bytes" are sizes.
using Census = std::map<std::string, long>;
Census TakeCensus();

/// The memory that plain new has allocated, which includes script objects. Taking a census allocates too.
struct HeapUse {
    long blocks, bytes;
};
HeapUse MeasureGeneralHeap();
