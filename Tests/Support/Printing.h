#pragma once
#include <ostream>

// How gtest shows the values of a failed comparison: vectors, colours, rectangles and boxes as (1, 2, 3), and what else
// scripts see by its ToString. The build includes this file in every test, or some would show bytes.

namespace Printing {

template <class T>
concept Printable = requires(const T& v) {
    v.x + v.y;
}
|| requires(const T& v) { v.r + v.g; }
|| requires(const T& v) { v.center - v.extent; }
|| requires(const T& v) { v.Utf8(); }
|| requires(const T& v) { v.ToString().Utf8(); };

void PrintFields(std::ostream& out, const auto& first, const auto&... rest) {
    out << '(' << +first;
    ((out << ", " << +rest), ...);
    out << ')';
}

template <Printable T> void PrintTo(const T& v, std::ostream* out) {
    if constexpr (requires { v.Utf8(); }) {
        *out << (v == nullptr ? "null" : '"' + v.Utf8() + '"');
    } else if constexpr (requires { v.extent; }) {
        PrintTo(v.center, out);
        PrintTo(v.extent, &(*out << " +- "));
    } else if constexpr (requires { v.r; }) {
        PrintFields(*out, v.r, v.g, v.b, v.a);
    } else if constexpr (requires { v.width; }) {
        PrintFields(*out, v.x, v.y, v.width, v.height);
    } else if constexpr (requires { v.w; }) {
        PrintFields(*out, v.x, v.y, v.z, v.w);
    } else if constexpr (requires { v.z; }) {
        PrintFields(*out, v.x, v.y, v.z);
    } else if constexpr (requires { v.x; }) {
        PrintFields(*out, v.x, v.y);
    } else {
        *out << v.ToString().Utf8();
    }
}

} // namespace Printing

// gtest looks for PrintTo in the value's own namespace.
using Printing::PrintTo;
namespace App {
using Printing::PrintTo;
}
namespace PhysicsKit {
using Printing::PrintTo;
}
namespace Script {
using Printing::PrintTo;
}
namespace UlmarEngine {
using Printing::PrintTo;
}
