/*
 * Reads, writes and resizes images without a stage and compares them with known values. SVG shapes
 * are measured by area, as the sum of the alpha of their pixels, while colours are read at single
 * points. Data that is no picture has to give an empty image or a null texture.
 */
#include <gtest/gtest.h>

#include "base/files.h"
#include "scene/picture.h"
#include "support/fixture.h"

namespace qm {
namespace {

constexpr const char* HEAD = "<svg viewBox='0 0 24 24' width='24' height='24' fill='#ff0000'>";

// How much of the picture a path covers, in square units of its view box.
float covered(const std::string& body, float scale = 4) {
  const Image image = Image::from_svg(HEAD + body + "</svg>", scale);
  float sum = 0;
  for (int y = 0; y < image.height; ++y)
    for (int x = 0; x < image.width; ++x) sum += image.pixel(x, y).a;
  // One unit is scale pixels wide, so at 4 it takes sixteen full pixels to make one square unit.
  return sum / (scale * scale);
}

class PictureFile : public Fixture {};

TEST_F(PictureFile, KeepsEveryPixelAsPng) {
  Image image(3, 2);
  image.set_pixel(1, 0, {1, 0.2f, 0, 0.4f});
  image.set_pixel(2, 1, {0, 0, 1});
  const std::string path = user_path("picture.png");
  ASSERT_TRUE(image.save_png(path));
  EXPECT_EQ(Image::load(path).rgba, image.rgba);
  // The pixels that were set are (1, 0) and (2, 1). The box includes both, which makes it 2 by 2.
  EXPECT_EQ(image.used_box(), Rect(1, 0, 2, 2));
}

TEST(Picture, WhatIsNoPictureIsEmpty) {
  EXPECT_TRUE(Image::decode("").empty());
  EXPECT_TRUE(Image::decode("RIFF....WEBPVP8 nonsense").empty());
  EXPECT_TRUE(Image::decode("\x89PNG\r\n\x1a\n").empty());
  EXPECT_EQ(Texture::load("assets/no such picture.png"), nullptr);
  EXPECT_TRUE(Image::from_svg("<svg viewBox='0 0 0 0'></svg>").empty());
}

std::string from_hex(std::string_view digits) {
  std::string bytes;
  // Two digits make one byte, so they have to come in pairs; stoi throws where it finds no digit.
  for (size_t i = 0; i < digits.size(); i += 2)
    bytes += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
  return bytes;
}

// The camera's picture is 16 by 8, black on the left and white on the right.
TEST(Picture, PhotosStandAsTheCameraWasHeld) {
  const std::string notes = from_hex(
                        "ffd8ffe10022457869660000"
                        "4d4d002a000000080001"
                        "011200030000000100"),
                    pixels = from_hex(
                        "000000000000"
                        "ffdb0043001b12141714111b1716171e1c1b2028422b28252528513a3d3042605565645f555d5b6a78"
                        "99816a7190735b5d85b586909ea3abadab6780bcc9baa6c799a8aba4ffc0000b080008001001011100ffc400150001"
                        "0100000000000000"
                        "000000000000000607ffc40014100100000000000000000000000000000000ffda0008010100003f0032a63fffd9");
  const struct {
    // A char, so that + puts it between the two parts as a single byte.
    char turn;
    Vec2 size;
    float corner;  // brightness at the upper left
  } cases[] = {{1, {16, 8}, 0}, {2, {16, 8}, 1}, {3, {16, 8}, 1}, {4, {16, 8}, 0},
               {5, {8, 16}, 0}, {6, {8, 16}, 0}, {7, {8, 16}, 1}, {8, {8, 16}, 1}};
  // From 5 on, width and height change places. The tolerance of 0.1 is there because JPEG does not
  // keep values exactly.
  for (const auto& [turn, size, corner] : cases) {
    const Image image = Image::decode(notes + turn + pixels);
    EXPECT_EQ(Vec2(float(image.width), float(image.height)), size) << int(turn);
    EXPECT_NEAR(image.pixel(0, 0).r, corner, 0.1f) << int(turn);
  }
}

TEST(Picture, SmallVersionsKeepColourBesideClearPixels) {
  Image image(4, 4);
  // The small pixel at the left mixes a red column with a clear black one. A plain mean would give
  // red 0.5; weighted by alpha it stays 1, while alpha itself halves.
  for (int y = 0; y < 4; ++y) image.set_pixel(0, y, {1, 0, 0}), image.set_pixel(1, y, {0, 0, 0, 0});
  const Color mixed = image.resized(2, 2).pixel(0, 0);
  EXPECT_NEAR(mixed.r, 1, 0.01f);
  EXPECT_NEAR(mixed.a, 0.5f, 0.15f);
}

TEST(Picture, SvgPathsCoverTheirArea) {
  // The hole leaves 400 - 100 = 300, unless both outlines turn the same way, where the nonzero
  // rule fills it. The curves are two arches each: 2 * 120 = 240 for C and S, and 2 * 2/3 * 100 =
  // 133.3 for Q and T, which mirror the control point before them.
  const struct {
    const char* body;
    float area;
  } cases[] = {
      {"<path d='M2 2H12V12H2Z'/>", 100},
      {"<path d='m2 2h10v10h-10z'/>", 100},
      {"<path d='M2 2 12 2 12 12 2 12z'/>", 100},  // points after M are a line
      {"<path d='M12 2A10 10 0 0 1 12 22A10 10 0 0 1 12 2Z'/>", 314.16f},
      {"<path d='M2 12a10 10 0 1 0 20 0 10 10 0 1 0-20 0z'/>", 314.16f},  // flags and numbers that touch
      {"<path d='M2 2H22V22H2ZM7 7V17H17V7Z'/>", 300},                    // a hole that turns the other way
      {"<path d='M2 2H22V22H2ZM7 7H17V17H7Z'/>", 400},                    // one that does not
      {"<path fill-rule='evenodd' d='M2 2H22V22H2ZM7 7H17V17H7Z'/>", 300},
      {"<path d='M2 12C2 2 22 2 22 12S2 22 2 12Z'/>", 240},
      {"<path d='M2 12Q12 2 22 12T2 12Z'/>", 133.3f},
      {"<path d='M0 0H4V4H0Z'/><path d='M10 10H14V14H10Z' fill='none'/>", 16},
  };
  for (const auto& [body, area] : cases) EXPECT_NEAR(covered(body), area, area * 0.01f + 0.5f) << body;
}

TEST(Picture, SvgColoursComeFromThePathOrAroundIt) {
  // The first path takes the green of its group; the second, outside the group, takes the red from
  // HEAD.
  const Image image = Image::from_svg(std::string(HEAD) +
                                      "<g fill='#00ff00'><path d='M0 0H12V24H0Z'/></g>"
                                      "<path d='M12 0H24V24H12Z'/></svg>");
  EXPECT_EQ(image.pixel(3, 3), Color(0, 1, 0));
  EXPECT_EQ(image.pixel(20, 3), Color(1, 0, 0));
}

}  // namespace
}  // namespace qm
