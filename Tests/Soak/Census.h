#pragma once
#include <map>
#include <string>

/// How much the process holds of all that can leak, each by a name: "blocks under Texture", "objects of Mesh",
/// "GL buffers" (see WatchGLNames), "threads". Names of sizes begin with "bytes".
using Census = std::map<std::string, long>;
Census TakeCensus();

/// What plain new has handed out, where script objects live. A census takes from it too.
struct HeapUse {
    long blocks, bytes;
};
HeapUse MeasureGeneralHeap();
