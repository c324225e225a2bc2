/*
 * Checks how text is measured, wrapped, aligned, shortened and turned into glyphs. Most tests
 * build a layout of size 20 with the default font and look at its lines, sizes or glyphs; widths
 * are taken from the font itself, so they hold for whatever font is loaded. Later tests cover
 * fonts that stand in for missing signs, and text that runs from right to left. Some tests are
 * skipped when the game's fonts can't be loaded.
 */
#include <gtest/gtest.h>

#include <map>

#include "base/text.h"
#include "scene/font_face.h"

namespace qm {
namespace {

TextStyle plain(float size = 20) {
  TextStyle style;
  style.size = size;
  return style;
}

TextLayout lay(std::string_view text, const TextLayout::Options& options = {}) { return {text, plain(), options}; }

TEST(Text, SizesGrowWithTheFontSize) {
  const FontRef font = Font::default_font();
  ASSERT_TRUE(font);
  EXPECT_GT(font->width("Lock in", 20), 30);
  EXPECT_NEAR(font->width("Lock in", 40), 2 * font->width("Lock in", 20), 0.01f);
  EXPECT_NEAR(font->measure("Lock in", 20).y, font->line_height(20), 0.01f);
  // Empty text still counts as one line of full height.
  EXPECT_NEAR(lay("").size().y, font->line_height(20), 0.01f);
  EXPECT_EQ(lay("").lines(), 1);
}

TEST(Text, WeightIsAnAxisOfTheFont) {
  const FontRef light = Font::variation(Font::load("assets/fonts/Exo2-Variable.ttf"), 300);
  const FontRef heavy = Font::variation(light, 800);
  if (!light) GTEST_SKIP() << "the game's fonts are not made";
  EXPECT_GT(heavy->width("Quillmark", 40), light->width("Quillmark", 40) + 5);
  // The weight is set, not added to the 300 of the font it was made from.
  EXPECT_EQ(heavy->weight(), 800);
}

TEST(Text, WrapsAtWordsAndInsideLongOnes) {
  const float word = Font::default_font()->width("marsh", 20);
  TextLayout::Options options;
  // Room for two words and the space between them, but not for three, so four words take two
  // lines.
  options.width = word * 2.5f;
  options.wrap = Wrap::words;
  const TextLayout words = lay("marsh marsh marsh marsh", options);
  EXPECT_EQ(words.lines(), 2);
  EXPECT_LE(words.size().x, options.width);

  // Narrower than the word. Wrapping at words leaves it whole and lets it stick out; only the mode
  // with letters may split it.
  options.width = word * 0.7f;
  EXPECT_EQ(lay("marsh", options).lines(), 1);
  EXPECT_GT(lay("marsh", options).size().x, options.width);
  options.wrap = Wrap::words_or_letters;
  EXPECT_EQ(lay("marsh", options).lines(), 2);
  EXPECT_LE(lay("marsh", options).size().x, options.width);
  // The empty line between the two breaks counts.
  EXPECT_EQ(lay("a\n\nb").lines(), 3);

  options.wrap = Wrap::words;
  EXPECT_GT(lay("漢字の名前", options).lines(), 1) << "there is no space to wait for";
}

TEST(Text, AlignsLinesInTheirBox) {
  TextLayout::Options options;
  options.width = 300;
  for (const auto& [align, share] : {std::pair{Align::begin, 0.0f}, {Align::center, 0.5f}, {Align::end, 1.0f}}) {
    options.align = align;
    const TextLayout layout = lay("Wren", options);
    // The room left over is shared out by alignment: none, half or all of it stands before the
    // line.
    EXPECT_NEAR(layout.line_list()[0].x, (300 - layout.size().x) * share, 0.01f);
  }
  // Without a width the longest line forms the box. The alignment is still the loop's last one, so
  // the short line must end where the longest does.
  options.width = 0;
  const TextLayout free = lay("wide line\nx", options);
  EXPECT_NEAR(free.line_list()[1].x + free.line_list()[1].width, free.size().x, 0.01f);
}

TEST(Text, ShortensWhatDoesNotFit) {
  TextLayout::Options options;
  options.width = 80;
  options.ellipsis = true;
  const TextLayout line = lay("A very long name", options);
  EXPECT_TRUE(line.shortened());
  EXPECT_LE(line.size().x, 80);
  EXPECT_FALSE(lay("Short", options).shortened());

  options.wrap = Wrap::words;
  // With wrapping, text is only cut once it needs more than the allowed lines.
  options.max_lines = 2;
  const TextLayout two = lay("one two three four five six seven eight", options);
  EXPECT_EQ(two.lines(), 2);
  EXPECT_TRUE(two.shortened());
}

TEST(Text, MarkupColoursAndThickens) {
  TextLayout::Options options;
  options.markup = true;
  const TextLayout layout = lay("Deal [color=#ff0000][b]3[/b][/color] to [lb]x] [i]", options);
  // Tags make no glyphs: glyph 5 is the "3" and glyph 7 the "t" after the closing tags, white
  // again. [lb] stands for an opening bracket, and the [i] is kept as text.
  const auto& glyphs = layout.glyphs();
  EXPECT_EQ(glyphs[5].color, Color(1, 0, 0));
  EXPECT_NE(glyphs[5].face, glyphs[0].face);
  EXPECT_EQ(glyphs[7].color, Color(1, 1, 1));
  EXPECT_EQ(strip_markup("Deal [color=#ff0000][b]3[/b][/color] to [lb]x] [i]"), "Deal 3 to [x] [i]");
}

TEST(Text, CaretStandsBetweenCharacters) {
  const TextLayout layout = lay("Añb c");
  EXPECT_EQ(layout.caret_x(0), 0);
  // Places count characters, not bytes: the text has five characters, though its second takes two
  // bytes in UTF-8.
  EXPECT_NEAR(layout.caret_x(5), layout.size().x, 0.01f);
  // A point just right of a caret must lead back to the same caret, the one at the end included.
  for (size_t i = 0; i <= 5; ++i) EXPECT_EQ(layout.character_at(layout.caret_x(i) + 0.5f), i);
}

TEST(Text, MissingSignsComeFromFallbacks) {
  const FontRef symbols = Font::load("assets/fonts/glyphs_symbols2.ttf");
  if (!symbols) GTEST_SKIP() << "the game's fonts are not made";
  const FontRef font = Font::variation(Font::default_font(), 500);
  // Were the sign in the font itself, the fallbacks would not be asked and the test would show
  // nothing.
  ASSERT_FALSE(font->has_glyph(U'✶'));
  // The font is in its own list as well, so the search has to cope with a chain that leads back to
  // its start.
  font->set_fallbacks({symbols, font});
  TextStyle style = plain();
  style.font = font;
  const TextLayout layout("a✶", style, {});
  EXPECT_EQ(layout.glyphs()[1].face, &symbols->face());
  EXPECT_NE(layout.glyphs()[1].index, 0u);
  font->set_fallbacks({});  // it named itself
}

TEST(Text, NamesInOtherAlphabetsAreWrittenInOneWeight) {
  TextStyle style = plain();
  style.font = Font::variation(Font::default_font(), 800);
  for (const char* name : {"Żółć", "Ёжик", "Οδυσσέας", "שלום"}) {
    const TextLayout layout(name, style, {});
    for (const TextLayout::Glyph& glyph : layout.glyphs()) {
      EXPECT_NE(glyph.index, 0u) << name;
      // Holds for glyphs from fallback faces too: they take on the weight of the font that was
      // asked for.
      EXPECT_EQ(glyph.face->weight, 800) << name;
    }
  }
  const TextLayout greek("Οδυσσέας", style, {}), nobodys("\uFFFF", style, {});
  // A word is not pieced together from several faces, even if the first has some of its letters.
  for (const TextLayout::Glyph& glyph : greek.glyphs()) EXPECT_EQ(glyph.face, greek.glyphs()[0].face);
  // U+FFFF is no character, so no font is expected to have it; the style's own font then gives its
  // glyph 0.
  EXPECT_EQ(nobodys.glyphs()[0].face, &style.font->face());
  EXPECT_EQ(nobodys.glyphs()[0].index, 0u) << "an empty box";
}

// Capital letters stand for Hebrew ones, which run to the left.
TextLayout lay_hebrew(std::string_view text, const TextLayout::Options& options = {}) {
  std::vector<char32_t> signs = code_points(text);
  for (char32_t& sign : signs)
    if (sign >= 'A' && sign <= 'Z') sign += 0x5D0 - 'A';
  return lay(from_code_points(signs), options);
}

TEST(Text, RunsFromRightToLeftWhereItsLettersDo) {
  // The first letter outside an isolate sets the direction of the line. Between U+2068 and U+2069
  // a name runs its own way without turning the rest, so "25 cards" stays to its right. Digits
  // keep their order within Hebrew.
  constexpr std::pair<const char*, const char*> SEEN[] = {
      {"over AB!", "over BA!"},
      {"AB CD", "DC BA"},
      {"AB12 (3)", ")3( 12BA"},  // brackets are mirrored
      {"\u2068AB\u2069 · 25 cards", "BA · 25 cards"},
      {"\u2068AB\u2069 2 : 1 \u2068CD\u2069", "BA 2 : 1 DC"},
      {"a\u202Ebc d", "abc d"},  // a name can't turn the text after it
  };
  for (const auto& [written, seen] : SEEN) {
    const TextLayout layout = lay_hebrew(written);
    // The map sorts by x, which turns glyphs in any order into what is read from the left.
    std::map<float, char32_t> by_place;
    for (const TextLayout::Glyph& glyph : layout.glyphs())
      by_place[glyph.position.x] = code_points(written)[glyph.character];
    std::string from_left;
    for (const auto& [x, sign] : by_place) append_utf8(from_left, sign);
    EXPECT_EQ(from_left, seen);
  }
  const TextLayout arabic = lay("ببب");
  // The same letter three times: at the end of a word it has another form than in its middle.
  EXPECT_NE(arabic.glyphs()[0].index, arabic.glyphs()[1].index) << "its letters join";

  TextLayout::Options options;
  options.width = 60, options.ellipsis = true;
  const TextLayout shortened = lay_hebrew("ABCDEFGHIJKL", options);
  ASSERT_TRUE(shortened.shortened());
  // A line that runs to the left breaks off at its left edge.
  EXPECT_EQ(shortened.glyphs().back().position.x, 0) << "the dots stand where it breaks off";
}

}  // namespace
}  // namespace qm
