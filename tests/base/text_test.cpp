/*
 * Checks the text helpers by pairs of input and expected result: characters in UTF-8, letter case,
 * names for files and keys, splitting and joining, sorting and placeholders. The cases stand alone
 * and need no fixture.
 */
#include "base/text.h"

#include <gtest/gtest.h>

namespace qm {
namespace {

TEST(Text, CountsAndCutsCharacters) {
  // Six characters, though they take 1 + 2 + 1 + 1 + 3 + 4 = 12 bytes.
  EXPECT_EQ(length("año €𝄞"), 6u);
  // The second number is a start and the third a count, both in characters. A start past the end
  // gives an empty text.
  EXPECT_EQ(cut("año €𝄞", 1, 3), "ño ");
  EXPECT_EQ(cut("año", 2), "o");
  EXPECT_EQ(cut("año", 9), "");
  EXPECT_EQ(from_code_points(code_points("año €𝄞")), "año €𝄞");
  // Broken, overlong and cut sequences become one replacement character each and take nothing of what follows.
  EXPECT_EQ(from_code_points(code_points("a\xC3z\xC0\xAFz\xF0\x9D\x84")), "a\uFFFDz\uFFFD\uFFFDz\uFFFD\uFFFD\uFFFD");
}

TEST(Text, KnowsTheCaseOfAccentedLetters) {
  // The signs ×, ÷ and ß stay as they are, although they lie among the accented letters.
  EXPECT_EQ(upper("Ñandú, ÿ œ ž ł ưỡ ёж ×÷ß 9"), "ÑANDÚ, Ÿ Œ Ž Ł ƯỠ ЁЖ ×÷ß 9");
  EXPECT_EQ(lower("ÑANDÚ, Ÿ Œ Ž Ł ƯỠ ЁЖ ×÷ß 9"), "ñandú, ÿ œ ž ł ưỡ ёж ×÷ß 9");
  // Accents go, also one written as a combining mark of its own, but æ and ё stay.
  EXPECT_EQ(plain("ÑANDÚ Capita\u0301n, æ Ÿ ЁЖ ×÷ß 9"), "nandu capitan, æ y ёж ×÷ß 9");
  EXPECT_TRUE(is_letter(U'é') && is_letter(U'Z') && !is_letter(U'7') && !is_letter(U'÷') && !is_letter(U' '));
}

TEST(Text, ShapesNames) {
  EXPECT_EQ(slug("Fire-Bolt's Edge"), "fire_bolt_s_edge");
  // Letters outside ASCII are dropped and not spelled out, a run of other signs gives one
  // underscore, and none is left at either end.
  EXPECT_EQ(slug("  ¡Él  Árbol 2!"), "l_rbol_2");
  EXPECT_EQ(title_case("dark_forest élan"), "Dark Forest Élan");
  EXPECT_EQ(file_name("a:b/c\\d?e*f\"g|h%i<j>k"), "a_b_c_d_e_f_g_h_i_j_k");
  EXPECT_EQ(percent_encode("a b/ñ~"), "a%20b%2F%C3%B1~");
  EXPECT_TRUE(is_slug("a_1"));
  // The last one has 33 characters, which is too long.
  for (const char* wrong : {"", "A", "a-b", "ñ", "a23456789012345678901234567890123"}) EXPECT_FALSE(is_slug(wrong));
}

TEST(Text, CutsAndJoins) {
  using List = std::vector<std::string>;
  EXPECT_EQ(split("a,,b,", ","), List({"a", "", "b", ""}));
  EXPECT_EQ(split("a,,b,", ",", false), List({"a", "b"}));
  EXPECT_EQ(split("", ","), List({""}));
  EXPECT_EQ(join({"a", "b", "c"}, ", "), "a, b, c");
  // What was put in is not searched again, or this would never end.
  EXPECT_EQ(replace_all("aaa", "a", "aa"), "aaaaaa");
  EXPECT_EQ(trim(" \t a b\r\n"), "a b");
}

TEST(Text, SortsNumbersByValue) {
  const std::vector<std::string> sorted = {"", "Deck", "deck 2", "Deck 10", "deck 10 b", "deck b"};
  // Compares each pair both ways and each text with itself, so the order has to be strict.
  for (size_t i = 0; i < sorted.size(); ++i)
    for (size_t j = 0; j < sorted.size(); ++j) EXPECT_EQ(natural_less(sorted[i], sorted[j]), i < j) << i << " " << j;
  // 02 and 2 have the same value and case is ignored, so neither comes first.
  EXPECT_FALSE(natural_less("deck 02", "DECK 2") || natural_less("DECK 2", "deck 02"));
}

TEST(Text, FillsPlaceholders) {
  // A placeholder without a value stays as text, and surplus values are dropped. A value of the
  // wrong kind leaves its placeholder but is used up, so "%d and %s" gives "%d and two". Reals
  // under %d are cut towards zero.
  struct {
    const char* text;
    std::vector<Arg> args;
    const char* filled;
  } const cases[] = {
      {"%s hits %s for %d", {"Ana", "Bo", 3}, "Ana hits Bo for 3"},
      {"%+d/%+d %02d %-3d|%3d", {2, -1, 7, 5, -5}, "+2/-1 07 5  | -5"},
      {"%d%% of %.1f and %f", {50, 2.25, 1}, "50% of 2.2 and 1.000000"},
      {"%d %d", {3.9, -3.9}, "3 -3"},
      {"%s %s %s", {3.0, 0.1, 1e300}, "3 0.1 1e+300"},
      {"%s and %s", {"one"}, "one and %s"},
      {"%d and %s", {"one", "two"}, "%d and two"},
      {"extra", {1, 2}, "extra"},
      {"100% de %s, 5%", {"%s%n%d"}, "100% de %s%n%d, 5%"},  // values are never read as placeholders
      {"%5s|%-5s|", {"ñu", "ñu"}, "   ñu|ñu   |"},
      {"%n %x %", {1}, "%n %x %"},
      {"%s: %d", {"שלום", 2}, "\u2068שלום\u2069: 2"},  // without isolates the number would change sides
  };
  for (const auto& c : cases) EXPECT_EQ(fill(c.text, c.args), c.filled);
  EXPECT_EQ(without_isolates(fill("%s 2", {"שלום"})), "שלום 2");
}

}  // namespace
}  // namespace qm
