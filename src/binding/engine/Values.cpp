/*
 * Binds the small value types: rectangles, rectangle offsets and 4 by 4 matrices. Besides their
 * members, Rect and Matrix4x4 get the hash, equality and text functions that scripts expect of a
 * value. Matrix elements are reached through the two Element helpers, which check the indices
 * first, so a bad index from a script becomes an exception and not a stray memory access.
 */
#include "binding/Table.h"
#include "engine/object/maths/Matrix4x4.h"
#include "engine/object/maths/Rect.h"
#include "engine/object/text/Format.h"

namespace Client {

static void Bind(ClassTable<Rect>& type) {
    // A format passed to ToString is set into a placeholder: "F1" turns into "{0:F1}", which
    // Format then applies to the rectangle.
    type.Plain()
        .Function("Set", &Rect::Set)
        .Function("Contains", &Rect::Contains)
        .Function("Contains",
                  [](Rect& rect, const Vector3& point) {
                      // Only x and y count; the depth of the point is dropped.
                      return rect.Contains({point.x, point.y});
                  })
        .Function("GetHashCode",
                  [](Rect& r) {
                      // Shifts bind tighter than ^, so this reads x ^ (y << 2) ^ (width << 4) ^
                      // (height << 6). The differing shifts make the position of a value matter,
                      // so rectangles with swapped numbers tend to get different hashes. The cast
                      // keeps just what fits an int.
                      return static_cast<int>(std::hash<float>()(r.x) ^ std::hash<float>()(r.y) << 2 ^ std::hash<float>()(r.width) << 4 ^
                                              std::hash<float>()(r.height) << 6);
                  })
        .Function("Equals", [](Rect& rect, const Rect& other) { return rect == other; })
        .Function("ToString", [](Rect& rect) { return Format("{0}", rect); })
        .Function("ToString", [](Rect& rect, const std::string& format) { return Format("{0:" + format + "}", rect); })
        .Constructor<>()
        .Constructor<Rect>()
        .Constructor([](const Vector2& position, const Vector2& size) {
            // The second vector is a size and not the opposite corner: (10, 20) with (30, 40)
            // gives a rectangle that reaches to x 40 and y 60.
            return Rect{position.x, position.y, size.x, size.y};
        })
        .Constructor<float, float, float, float>()
        .Variable("x", &Rect::x)
        .Variable("y", &Rect::y)
        .Variable("position", &Rect::GetPosition, &Rect::SetPosition)
        .Variable("center", &Rect::GetCenter, &Rect::SetCenter)
        .Variable("min", &Rect::GetMin, &Rect::SetMin)
        .Variable("max", &Rect::GetMax, &Rect::SetMax)
        .Variable("width", &Rect::width)
        .Variable("height", &Rect::height)
        .Variable("size", &Rect::GetSize, &Rect::SetSize)
        .Variable("xMax", &Rect::GetXMax, &Rect::SetXMax)
        .Variable("yMax", &Rect::GetYMax, &Rect::SetYMax)
        .Static("zero", &Rect::zero);
}
EXPOSE(ClassTable, Rect, "Engine.Rect")

static void Bind(ClassTable<RectOffset>& type) {
    // `horizontal` and `vertical` come from getters and cannot be assigned; scripts change the
    // four sides instead.
    type.Function("ToString", [](RectOffset& offset) { return Format("{0}", offset); })
        .Function("Add", &RectOffset::Add)
        .Function("Remove", &RectOffset::Remove)
        .Constructor<>()
        .Constructor<int, int, int, int>()
        .Variable("left", &RectOffset::left)
        .Variable("right", &RectOffset::right)
        .Variable("top", &RectOffset::top)
        .Variable("bottom", &RectOffset::bottom)
        .ReadOnly("horizontal", &RectOffset::GetHorizontal)
        .ReadOnly("vertical", &RectOffset::GetVertical);
}
EXPOSE(ClassTable, RectOffset, "Engine.RectOffset")

static float& Element(Matrix4x4& matrix, int index) {
    // Valid indices run from 0 to 15. The result is a reference, so the same helper serves reading
    // and writing.
    if (index < 0 || index >= 16) throw std::out_of_range("a matrix has no element " + std::to_string(index));
    return matrix.values[index];
}
static float& Element(Matrix4x4& matrix, int row, int column) {
    // Row and column are checked separately, because a row that is too large could otherwise still
    // land on an element of the matrix, only the wrong one.
    if (row < 0 || row >= 4 || column < 0 || column >= 4)
        throw std::out_of_range("a matrix has no row " + std::to_string(row) + ", column " + std::to_string(column));
    return matrix(row, column);
}

static void Bind(ClassTable<Matrix4x4>& type) {
    // The readers add 0 to the element, which yields a plain value in place of the reference;
    // under the usual floating-point rules it also makes negative zero read as zero. Constructing
    // a matrix without arguments gives the zero matrix, not the identity. The two `__mul` entries
    // serve the * operator, with a matrix or a vector on the right.
    type.Plain()
        .Function("Inverse", [](const Matrix4x4& matrix) { return matrix.Inverse(); })
        .Function("LookAt", &Matrix4x4::LookAt)
        .Index([](Matrix4x4& m, int index) { return Element(m, index) + 0; },
               [](Matrix4x4& m, int index, float value) { Element(m, index) = value; })
        .Index([](Matrix4x4& m, int row, int column) { return Element(m, row, column) + 0; },
               [](Matrix4x4& m, int row, int column, float value) { Element(m, row, column) = value; })
        .Function("GetHashCode",
                  [](Matrix4x4& matrix) {
                      size_t hash = 0;
                      // Multiplying by 31 before each step makes the order of the elements count.
                      // The sum is kept in an unsigned type, where overflow wraps around and is
                      // well defined.
                      for (const float value : matrix.values) hash = hash * 31 + std::hash<float>()(value);
                      return static_cast<int>(hash);
                  })
        .Function("Equals", [](Matrix4x4& matrix, const Matrix4x4& other) { return matrix == other; })
        .Function("GetRow",
                  [](Matrix4x4& m, int row) {
                      // Called just for its check: a row outside 0 to 3 throws here, before GetRow
                      // is reached.
                      Element(m, row, 0);
                      return m.GetRow(row);
                  })
        .Function("GetPosition", &Matrix4x4::GetPosition)
        .Function("MultiplyPoint", &Matrix4x4::MultiplyPoint)
        .Function("MultiplyPoint3x4", &Matrix4x4::MultiplyPoint3x4)
        .Function("Scale", &Matrix4x4::Scale)
        .Function("Rotate", &Matrix4x4::Rotate)
        .Function("ToString", [](Matrix4x4& matrix) { return Format("{0}", matrix); })
        .Constructor([] { return Matrix4x4::zero; })
        .Constructor([](const Vector4& first, const Vector4& second, const Vector4& third, const Vector4& fourth) {
            // The vectors are stored one after another, so `first` fills elements 0 to 3 and
            // `fourth` 12 to 15. A script that reads index 4 of the result gets second.x.
            return Matrix4x4{{first.x, first.y, first.z, first.w, second.x, second.y, second.z, second.w, //
                              third.x, third.y, third.z, third.w, fourth.x, fourth.y, fourth.z, fourth.w}};
        })
        .Function("__mul", [](Matrix4x4& a, const Matrix4x4& b) { return a * b; })
        .Function("__mul", [](Matrix4x4& a, const Vector4& b) { return a * b; })
        .ReadOnly("rotation", &Matrix4x4::GetRotation)
        .ReadOnly("lossyScale", &Matrix4x4::GetLossyScale)
        .Static("zero", &Matrix4x4::zero)
        .Static("identity", &Matrix4x4::identity);
}
EXPOSE(ClassTable, Matrix4x4, "Engine.Matrix4x4")

} // namespace Client
