/*
 * Holds the table of shapes that ComboMaker walks from top to bottom, so moving a row changes
 * which match wins. Each row pairs the grids of a standing match with those one swap away. The
 * table is constexpr: a grid with more than 8 used cells, or a list of more than 24 grids, stops
 * the build.
 */
#include "match3/matching/ComboTemplates.h"

namespace ravelo {

namespace {
using enum ObjectType;

// In 7811 the drop in column 0 moves to column 1 and joins those in 2 and 3. The grids with two
// rows bring it from below or above. The text is used twice, the second time for upright lines.
constexpr std::string_view LINE3_SWAPS = "7811 1187 811/700 181/070 118/007 700/811 070/181 007/118";
// Along the line a drop can come in just at the two ends, because inside it both neighbours belong
// to the line. From below or above it can fill each of the four places, so there are 2 + 4 + 4 =
// 10 grids.
constexpr std::string_view LINE4_SWAPS =
    "78111 11187 8111/7000 1811/0700 1181/0070 1118/0007 7000/8111 0700/1811 0070/1181 0007/1118";
// These are 2 + 5 + 5 = 12 grids, and combo_five takes them both lying and upright: 24, as many as
// ComboTemplates has room for.
constexpr std::string_view LINE5_SWAPS =
    "781111 111187 "
    "81111/70000 18111/07000 11811/00700 11181/00070 11118/00007 "
    "70000/81111 07000/18111 00700/11811 00070/11181 00007/11118";
}  // namespace

// Points for each cell: 20, times 1.5 or 2 for the harder shapes.
constexpr std::array<ComboShape, 8> COMBO_SHAPES{{
    {{"combo_big_t", 40, 300, PAINT},
     ComboTemplates("11211/00100/00100 001/001/112/001/001 00100/00100/11211 100/100/211/100/100 "
                    "11211/00100 01/01/12/01/01 00100/11211 10/10/21/10/10"),
     ComboTemplates("00700/11811/00100/00100 0010/0010/1187/0010/0010 "
                    "00100/00100/11811/00700 0100/0100/7811/0100/0100 "
                    "00700/11811/00100 010/010/187/010/010 00100/11811/00700 010/010/781/010/010")},
    {{"combo_five", 40, 250, COLOR_BOMB},
     ComboTemplates("11211", "11211"),
     ComboTemplates(LINE5_SWAPS, LINE5_SWAPS)},
    {{"combo_t_or_l", 40, 250, BOMB},
     ComboTemplates("121/010/010 001/112/001 010/010/121 100/211/100 "
                    "100/100/211 211/100/100 112/001/001 001/001/112 010/121/010"),
     ComboTemplates("0010/1187/0010 0100/7811/0100 070/181/010/010 010/010/181/070 "
                    "0100/0100/7811 7811/0100/0100 1187/0010/0010 0010/0010/1187 "
                    "100/100/811/700 700/811/100/100 007/118/001/001 001/001/118/007")},
    {{"combo_four_horizontal", 30, 150, VERTICAL}, ComboTemplates("1211"), ComboTemplates(LINE4_SWAPS)},
    {{"combo_four_vertical", 30, 150, HORIZONTAL},
     ComboTemplates("", "1211"),
     ComboTemplates("", LINE4_SWAPS)},
    {{"combo_quad5", 40, 200, FLY},
     ComboTemplates("121/011 011/121 121/110 110/121 11/12/01 01/12/11 11/21/10 10/21/11"),
     ComboTemplates("010/011/781 781/011/010 010/110/187 187/110/010 011/781/070 110/187/070 "
                    "700/811/110 007/118/011 110/811/700 011/118/007 070/781/011 070/187/110")},
    {{"combo_quad4", 30, 100, FLY},
     ComboTemplates("21/11"),
     ComboTemplates("781/011 011/781 187/110 110/187 70/81/11 07/18/11 11/18/07 11/81/70")},
    {{"combo_three", 20, 0, NONE}, ComboTemplates("111", "111"), ComboTemplates(LINE3_SWAPS, LINE3_SWAPS)},
}};

}  // namespace ravelo
