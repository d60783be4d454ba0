#pragma once
#include "Runtime/Core/Memory.h"
#include <algorithm>
#include <cassert>

/// A list of objects in the order in which they joined. Each member owns a Node, which leaves when it is destroyed.
/// Members may join, leave and be destroyed during ForEach, which calls those that were in the list when it began and
/// still are.
template <class T> class MemberList {
public:
    class Node {
    public:
        explicit Node(T* owner) : m_Owner(owner) {}
        ~Node() { Leave(); }
        Node(const Node&) = delete;
        bool IsInList() const { return m_List; }
        void Leave() {
            if (!m_List) return;
            m_List->m_Places[m_Index] = {};
            ++m_List->m_EmptyPlaces;
            m_List = nullptr;
        }

    private:
        friend class MemberList;
        T* const m_Owner;
        MemberList* m_List = nullptr;
        size_t m_Index = 0;
    };

    ~MemberList() {
        assert(m_Walks == 0);
        for (Place& place : m_Places)
            if (place.node) place.node->m_List = nullptr;
    }

    void Add(Node& node) {
        node.Leave();
        if (m_EmptyPlaces > m_Places.size() / 2) CloseUp();
        node.m_List = this;
        node.m_Index = m_Places.size();
        m_Places.push_back({node.m_Owner, &node});
    }

    template <class F> void ForEach(F function) {
        if (m_EmptyPlaces) CloseUp();
        struct Walk {
            int& count;
            explicit Walk(int& c) : count(++c) {}
            ~Walk() { --count; }
        } walk(m_Walks);
        for (size_t i = 0, end = m_Places.size(); i < end; ++i)
            if (T* owner = m_Places[i].owner) function(*owner);
    }

private:
    struct Place {
        T* owner = nullptr;
        Node* node = nullptr;
    };
    void CloseUp() { // removes empty places, unless a ForEach relies on them
        if (m_Walks) return;
        std::erase_if(m_Places, [](const Place& place) { return !place.node; });
        for (size_t i = 0; i < m_Places.size(); ++i) m_Places[i].node->m_Index = i;
        m_EmptyPlaces = 0;
    }
    Vector<Place> m_Places;
    size_t m_EmptyPlaces = 0;
    int m_Walks = 0;
};
