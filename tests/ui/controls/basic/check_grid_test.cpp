/*
 * Paints a grid of four columns and two rows with the mouse and compares the bools bound to its
 * cells. The fixture turns a cell into a point on the screen, and the bools into text, top row
 * first, so that each expectation reads like the grid.
 */
#include "ui/controls/basic/check_grid.h"

#include "support/screen/controls_test.h"

namespace {

class CheckGrid : public ControlsTest {
protected:
    CheckGrid() {
        for (int i = 0; i < 8; ++i) grid.Bind({i % 4, i / 4}, &cells[i]);
        window.SetClientControl(&grid);
        Open(window);
    }
    YPoint Cell(int column, int row) {
        const YRect& client = grid.GetRectangle();
        // The middle of a cell lies at an odd number of half cells: with a client 56 wide, column
        // 1 is at 56 * 3 / 8 = 21, between 14 and 28.
        return At(grid, client.TopLeft() +
                            YPoint{client.Width() * (2 * column + 1) / 8, client.Height() * (2 * row + 1) / 4});
    }
    std::string Cells() const {
        std::string text;
        for (const bool on : cells) text += on ? 'x' : '.';
        return text;
    }

    // Declared before the window, so that the bools outlive the grid that holds pointers to them.
    bool cells[8] = {};
    YWindow window{nullptr, "Window", "Grid"};
    YCheckGrid& grid = window.Add<YCheckGrid>("Grid", YSize{4, 2});
};

TEST_F(CheckGrid, ADragPaintsTheActiveCells) {
    EXPECT_EQ(grid.GetMinimalSize(), (YSize{56, 28}));
    // The right end is included: the drag crosses all four columns, and column 2 is still painted.
    grid.active_range.right = 2;
    Drag(Cell(0, 1), Cell(3, 1) - Cell(0, 1));
    EXPECT_EQ(Cells(), "....xxx.");
    Click(Cell(1, 1), YKeyFlag::RightButton);
    EXPECT_EQ(Cells(), "....x.x.");
    grid.allow_off = false;
    Click(Cell(0, 1), YKeyFlag::RightButton);
    EXPECT_EQ(Cells(), "....x.x.");
}

TEST_F(CheckGrid, AStrokeGoesOnWithWhatItsFirstCellBecame) {
    grid.toggle_mode = true;
    const auto stroke = [&](int from, int to, YKeyFlags button) {
        Drag(Cell(from, 0), Cell(to, 0) - Cell(from, 0), button);
        return Cells().substr(0, 4);
    };
    EXPECT_EQ(stroke(0, 2, YKeyFlag::LeftButton), "xxx.");
    // Cell 1 was on and turns off, so the stroke clears cells 2 and 3 too, although cell 3 was off
    // already.
    EXPECT_EQ(stroke(1, 3, YKeyFlag::LeftButton), "x...");
    EXPECT_EQ(stroke(3, 0, YKeyFlag::LeftButton), "xxxx");
    EXPECT_EQ(stroke(2, 3, YKeyFlag::RightButton), "xx..");
}

TEST_F(CheckGrid, ACellTakesThePlaceOfItsRivals) {
    // All cells are on before the click on column 1 of the top row. With both rules the whole grid
    // gives way, even cells outside that row and column. In the last case the click turns its cell
    // off, so no rival has to go.
    const struct {
        bool per_row, per_column, toggle;
        const char* after;
    } cases[] = {
        {true, false, false, ".x..xxxx"},
        {false, true, false, "xxxxx.xx"},
        {true, true, false, ".x......"},
        {true, true, true, "x.xxxxxx"},
    };
    for (const auto& c : cases) {
        std::ranges::fill(cells, true);
        grid.one_per_row = c.per_row;
        grid.one_per_column = c.per_column;
        grid.toggle_mode = c.toggle;
        Click(Cell(1, 0));
        EXPECT_EQ(Cells(), c.after);
    }
}

}  // namespace
