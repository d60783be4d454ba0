#pragma once
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include <optional>

namespace Nav {

struct PathEnds {
    PolyHandle start = 0, end = 0;
    Vector3f startPos, endPos;
};

/// The tree that a search has grown, for diagnostics.
struct SearchTrace {
    int32_t ownerId = 0; // free for the caller
    PathEnds ends;
    Array<Vector3f> points;
    Array<int32_t> parents; // each point's parent, as an index into points; -1 for none

    void capture(const PathEnds& searched, const NavMeshQuery& query);
};

/// Runs a few path searches, one after the other, under one budget of iterations an update. Only one thread at a time
/// may use a queue. It refers to its mesh, but doesn't own it.
class PathRequestQueue {
public:
    using Ticket = uint32_t; // 0 means none

    void init(int pathCapacity, int searchNodes, const NavMesh& mesh); // forgets all requests
    void setHeightQuery(const HeightQuery* heightQuery) { m_Query->setHeightQuery(heightQuery); }

    Ticket request(const PathEnds& ends, const QueryFilter& filter, bool traceWanted = false); // 0 if it is full
    void cancel(Ticket ticket);
    /// Changes a request, which keeps its place in the queue. Returns false if it is gone.
    bool redirect(Ticket ticket, const PathEnds& ends, const QueryFilter& filter);
    void update(int iterations);
    Result status(Ticket ticket); // 0 until its search starts
    void markStale(Ticket ticket);
    /// A result is kept for two updates after its search has ended. The stamp is the mesh's change count from the
    /// search's start, or 0 if markStale was called.
    Result takeResult(Ticket ticket, std::span<PolyHandle> path, int& count, uint32_t& stamp,
                      SearchTrace* trace = nullptr);

private:
    struct Request {
        Ticket ticket = 0;
        PathEnds ends;
        Array<PolyHandle> path;
        int pathCount = 0;
        Result status = 0;
        int keepAlive = 0;
        uint32_t changeStamp = 0;
        bool runsToEnd = false; // the search ignores the budget
        QueryFilter filter;
        std::optional<SearchTrace> trace;
    };
    static constexpr unsigned kSlotCount = 8;

    Request* find(Ticket ticket);
    void start(Request& request);
    int advance(Request& request, int iterations); // returns the iterations used

    Request m_Requests[kSlotCount];
    Ticket m_NextTicket = 1;
    unsigned m_Head = 0;
    std::optional<NavMeshQuery> m_Query;
};

} // namespace Nav
