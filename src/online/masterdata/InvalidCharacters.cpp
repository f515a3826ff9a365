/*
 * Tests a character against two fixed tables of code point ranges, one of unwanted characters and
 * one of white space. The tables overlap but answer separate questions: the space 0x0020, the line
 * feed 0x000A and 0x3000 are white space without being invalid.
 */
#include "online/masterdata/InvalidCharacters.h"

#include <algorithm>
#include <span>

namespace Qel {
namespace {

struct Range {
  char32_t first;
  // {0x007F} thus covers that one character; without the default, last would be 0 and the range
  // would match nothing.
  char32_t last = first;
};

// The gap between 0x0009 and 0x000B is what lets the line feed through.
constexpr Range InvalidRanges[] = {
    {0x0009},         {0x000B, 0x000D}, {0x001C, 0x001F}, {0x007F},         {0x0081},         {0x0085},
    {0x008D},         {0x00A0},         {0x0323},         {0x034F},         {0x05C1, 0x05C2}, {0x0701, 0x070F},
    {0x07B2, 0x07BF}, {0x0E3A},         {0x115A, 0x1160}, {0x11A3, 0x11A7}, {0x1680},         {0x180E},
    {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x2063}, {0x206A, 0x206F}, {0x3164},         {0xE000},
    {0xE7CD},         {0xF00A, 0xF00F}, {0xFDFD},         {0xFEFF},
};

constexpr Range WhiteSpace[] = {{0x0009, 0x000D}, {0x0020},         {0x0085}, {0x00A0}, {0x1680},
                                {0x2000, 0x200A}, {0x2028, 0x2029}, {0x202F}, {0x205F}, {0x3000}};

// Both ends count, and the order of the ranges doesn't matter.
bool IsIn(std::span<const Range> ranges, char32_t character) {
  return std::ranges::any_of(ranges, [=](Range range) { return character >= range.first && character <= range.last; });
}

}  // namespace

bool IsInvalidCharacter(char32_t character) { return IsIn(InvalidRanges, character); }

bool IsWhiteSpace(char32_t character) { return IsIn(WhiteSpace, character); }

}  // namespace Qel
