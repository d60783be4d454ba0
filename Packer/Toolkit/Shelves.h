#pragma once
#include <algorithm>
#include <utility>

/// Packs boxes into rows. Little room is lost if they come from the tallest to the lowest.
class Shelves {
public:
    explicit Shelves(int width) : m_Width(width) {}

    /// Returns the x and y of the box's first corner.
    std::pair<int, int> Place(int width, int height) {
        if (m_NextX + width > m_Width) {
            m_NextX = 0;
            m_Shelf = m_Height;
        }
        m_Height = std::max(m_Height, m_Shelf + height);
        return {std::exchange(m_NextX, m_NextX + width), m_Shelf};
    }
    int GetHeight() const { return m_Height; }

private:
    int m_Width, m_Height = 0;
    int m_NextX = 0, m_Shelf = 0;
};
