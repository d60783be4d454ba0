#pragma once
#include "ScriptCore/Exception.h"
#include "ScriptCore/List.h"

namespace Script {

/// Rows of equal length; enumerated row by row.
template <class T> class Array2D {
public:
    Array2D() = default;
    Array2D(int rows, int columns, Array<T> items = {}) : m_Rows(rows), m_Columns(columns), m_Items(std::move(items)) {
        if (rows < 0 || columns < 0 || int64_t(rows) * columns > INT32_MAX)
            throw OverflowException("No array has that many rows and columns.");
        m_Items.resize(size_t(rows) * size_t(columns));
    }

    int Count() const { return m_Items.Count(); }
    int GetLength(int dimension) const { return dimension == 0 ? m_Rows : m_Columns; }
    auto& operator()(int row, int column) { return m_Items[IndexOf(row, column)]; }
    const auto& operator()(int row, int column) const { return m_Items[IndexOf(row, column)]; }

    auto begin() const { return m_Items.begin(); }
    auto end() const { return m_Items.end(); }

private:
    int IndexOf(int row, int column) const {
        const bool isInside = unsigned(row) < unsigned(m_Rows) && unsigned(column) < unsigned(m_Columns);
        return isInside ? row * m_Columns + column : ThrowIndexOutOfRange();
    }

    int m_Rows = 0, m_Columns = 0;
    Array<T> m_Items;
};

} // namespace Script
