#pragma once
#include <algorithm>

namespace Engine {

/// Finds room for pictures on a page, in rows from the top. Wastes little when heights are alike.
class Shelves {
public:
    explicit Shelves(int side) : _side(side) {}

    /// False when the page is full.
    bool TryPlace(int width, int height, int& x, int& y) {
        if (_x + width > _side) {
            _x = 0;
            _y += _rowHeight;
            _rowHeight = 0;
        }
        if (width > _side || _y + height > _side) return false;
        x = _x;
        y = _y;
        _x += width;
        _rowHeight = std::max(_rowHeight, height);
        return true;
    }

private:
    int _side, _x = 0, _y = 0, _rowHeight = 0;
};

}  // namespace Engine
