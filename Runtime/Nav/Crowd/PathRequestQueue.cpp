#include "Runtime/Nav/Crowd/PathRequestQueue.h"

namespace Nav {

void SearchTrace::capture(const PathEnds& searched, const NavMeshQuery& query) {
    ends = searched;
    points.clear();
    parents.clear();
    const std::span<const SearchNode> nodes = query.searchedNodes();
    for (const SearchNode& node : nodes) {
        points.push_back(node.pos);
        parents.push_back(node.parent ? int32_t(node.parent - nodes.data()) : -1);
    }
}

void PathRequestQueue::init(int pathCapacity, int searchNodes, const NavMesh& mesh) {
    m_Query.emplace(mesh, searchNodes);
    m_Head = 0;
    for (Request& request : m_Requests) {
        request.ticket = 0;
        request.path.resize(pathCapacity);
    }
}

PathRequestQueue::Request* PathRequestQueue::find(Ticket ticket) {
    Request* found = std::ranges::find(m_Requests, ticket, &Request::ticket);
    return ticket && found != std::end(m_Requests) ? found : nullptr;
}

PathRequestQueue::Ticket PathRequestQueue::request(const PathEnds& ends, const QueryFilter& filter, bool traceWanted) {
    Request* request = std::ranges::find(m_Requests, 0u, &Request::ticket);
    if (request == std::end(m_Requests)) return 0;
    request->ticket = std::exchange(m_NextTicket, std::max(m_NextTicket + 1, 1u));
    request->ends = ends;
    request->filter = filter;
    request->pathCount = request->keepAlive = 0;
    request->status = 0;
    request->runsToEnd = false;
    request->trace.reset();
    if (traceWanted) request->trace.emplace();
    return request->ticket;
}

void PathRequestQueue::cancel(Ticket ticket) {
    Request* request = find(ticket);
    if (!request) return;
    request->ticket = 0;
    // A request that is made and cancelled over and over must not block the others.
    if (request == &m_Requests[m_Head % kSlotCount]) ++m_Head;
}

bool PathRequestQueue::redirect(Ticket ticket, const PathEnds& ends, const QueryFilter& filter) {
    Request* request = find(ticket);
    if (!request) return false;
    request->ends = ends;
    request->filter = filter;
    request->keepAlive = 0;
    request->runsToEnd |= request->status != 0;
    request->status = 0;
    return true;
}

void PathRequestQueue::start(Request& request) {
    constexpr Vector3f kReach{1, 1, 1};
    PathEnds& ends = request.ends;
    if (!m_Query->mesh().isHandleValid(ends.end)) // its tile has changed since the request
        ends.end = m_Query->findNearestPoly(ends.endPos, kReach, request.filter).handle;
    request.status = m_Query->startPathSearch(ends.start, ends.end, ends.startPos, ends.endPos, request.filter);
    request.changeStamp = m_Query->mesh().changeCount();
}

int PathRequestQueue::advance(Request& request, int iterations) {
    int done = 0;
    const auto search = [&] {
        if (request.status == 0) start(request);
        if (running(request.status))
            request.status =
                m_Query->stepPathSearch(request.runsToEnd ? std::numeric_limits<int>::max() : iterations, &done);
    };
    search();
    // A search that a change of the mesh has broken starts again and runs to its end at once: in slices it would never
    // finish while something carves in every frame.
    if (failed(request.status) && !std::exchange(request.runsToEnd, true)) {
        request.status = 0;
        search();
    }
    if (succeeded(request.status)) {
        request.status = m_Query->finishPathSearch(request.path, request.pathCount);
        if (request.trace) request.trace->capture(request.ends, *m_Query);
    }
    return done;
}

void PathRequestQueue::update(int iterations) {
    constexpr int kUpdatesKept = 2;
    for (unsigned visited = 0; visited < kSlotCount; ++visited, ++m_Head) {
        Request& request = m_Requests[m_Head % kSlotCount];
        if (!request.ticket) continue;
        if (succeeded(request.status) || failed(request.status)) {
            if (request.keepAlive++ >= kUpdatesKept) request.ticket = 0;
            continue;
        }
        iterations -= advance(request, iterations);
        if (iterations > 0) continue;
        if (!running(request.status)) ++m_Head; // a running search stays at the head, as m_Query holds its state
        return;
    }
}

Result PathRequestQueue::status(Ticket ticket) {
    const Request* request = find(ticket);
    return request ? request->status : NAV_RESULT_FAILED;
}

void PathRequestQueue::markStale(Ticket ticket) {
    if (Request* request = find(ticket); request && running(request->status)) request->changeStamp = 0;
}

Result PathRequestQueue::takeResult(Ticket ticket, std::span<PolyHandle> path, int& count, uint32_t& stamp,
                                    SearchTrace* trace) {
    count = 0;
    Request* request = find(ticket);
    if (!request) return NAV_RESULT_FAILED;
    request->ticket = 0;
    count = std::min(request->pathCount, int(path.size()));
    std::copy_n(request->path.begin(), count, path.begin());
    stamp = request->changeStamp;
    if (trace && request->trace) {
        request->trace->ownerId = trace->ownerId;
        *trace = std::move(*request->trace);
    }
    return NAV_RESULT_OK;
}

} // namespace Nav
