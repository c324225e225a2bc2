/*
 * Builds tiny binary glTF files in memory and reads them, so that each fault can be put in on
 * purpose. The helpers nest: words and padded chunks make up a file, from a JSON text and the
 * bytes its buffer views describe. One test follows nodes, transforms and shared surfaces into a
 * scene; the other damages the same file in several ways and expects no model.
 */
#include "scene/space/model3d.h"

#include <gtest/gtest.h>

#include <cstring>

#include "support/fixture.h"

namespace qm {
namespace {

class Model3DTest : public Fixture {};

std::string word(uint32_t value) { return {reinterpret_cast<const char*>(&value), 4}; }
std::string chunk(const char* kind, std::string content) {
  // Chunks are filled up to a multiple of four bytes, and the stored length includes the filling:
  // the 42 bytes of data below become 44.
  content.resize((content.size() + 3) / 4 * 4, ' ');
  // The length of the kind is given because "BIN\0" holds a zero byte, at which a plain conversion
  // would stop.
  return word(static_cast<uint32_t>(content.size())) + std::string(kind, 4) + content;
}
std::string glb(const std::string& json, const std::string& data) {
  const std::string body = chunk("JSON", json) + chunk("BIN\0", data);
  // The total length counts the header too: mark, version and length, of four bytes each.
  return "glTF" + word(2) + word(static_cast<uint32_t>(body.size() + 12)) + body;
}

// One triangle of three points and three indices, shown by two surfaces of a node below a turned one.
const std::string SMALL = R"({"scenes":[{"nodes":[0]}],"nodes":[
  {"name":"Base","rotation":[0,0.7071068,0,0.7071068],"children":[1]},
  {"name":"Lid","translation":[0,2,0],"mesh":0}],
  "materials":[{"name":"Foil","pbrMetallicRoughness":{"baseColorFactor":[0.5,0.25,1,1],"roughnessFactor":0.25}}],
  "meshes":[{"primitives":[{"attributes":{"POSITION":0},"indices":1,"material":0},
                           {"attributes":{"POSITION":0},"material":0}]}],
  "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3"},
               {"bufferView":1,"componentType":5123,"count":3,"type":"SCALAR"}],
  "bufferViews":[{"byteLength":36},{"byteOffset":36,"byteLength":6}]})";
// The layout must match the buffer views above: 36 bytes of points, then 6 of indices. An index of
// 3 points past the three points.
std::string small_data(uint16_t last_index = 2) {
  const float points[9] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
  const uint16_t indices[3] = {0, 1, last_index};
  return std::string(reinterpret_cast<const char*>(points), 36) +
         std::string(reinterpret_cast<const char*>(indices), 6);
}

TEST_F(Model3DTest, KeepsNodesNamesAndSharedSurfaces) {
  const Model3DRef model = Model3D::read(glb(SMALL, small_data()));
  ASSERT_TRUE(model);
  // The second primitive has no indices, so its three points count as a triangle in their order.
  EXPECT_EQ(model->triangles(), 2);
  Node3D world;
  Node3D &one = model->add_to(world), &other = model->add_to(world);
  auto* lid = one.find_as<Node3D>("Lid");
  ASSERT_TRUE(lid);
  // The lid moves the point to (1, 2, 0); the base's quarter turn about y then takes x to -z,
  // giving (0, 2, -1).
  const glm::vec4 corner = lid->global_transform() * glm::vec4(1, 0, 0, 1);  // a quarter turn to the left
  EXPECT_NEAR(corner.x, 0, 1e-5f);
  EXPECT_NEAR(corner.y, 2, 1e-5f);
  EXPECT_NEAR(corner.z, -1, 1e-5f);

  int asked = 0;
  Model3D::dress(one, [&](const Surface3D& old) {
    ++asked;
    EXPECT_EQ(old.name, "Foil");
    // Works on a copy, as the old surface is shared with the model and its other instances.
    auto copy = std::make_shared<Surface3D>(old);
    copy->metallic = 0;
    return copy;
  });
  EXPECT_EQ(asked, 1) << "both items share it";
  const auto surface = [](Node3D& top, size_t i) {
    return static_cast<Item3D&>(*top.find("Lid")->children()[i]).surface;
  };
  EXPECT_EQ(surface(one, 0), surface(one, 1));
  EXPECT_EQ(surface(one, 0)->color.g, 0.25f);
  // The JSON names no metallic factor, and glTF's default for it is 1.
  EXPECT_EQ(surface(other, 0)->metallic, 1) << "the model's own one is untouched";
}

TEST_F(Model3DTest, ABrokenFileIsNoModel) {
  const std::string whole = glb(SMALL, small_data());
  // Cuts the file off at many places, in the header, the JSON and the data, and starts with an
  // empty one.
  for (size_t length = 0; length < whole.size(); length += 7) EXPECT_FALSE(Model3D::read(whole.substr(0, length)));
  EXPECT_FALSE(Model3D::read(glb(SMALL, small_data(3)))) << "a corner that is not there";
  const auto changed = [](const char* from, const char* to) {
    std::string json = SMALL;
    // Changes the first match. A text that isn't found makes replace throw, so a mistyped case
    // can't pass unnoticed.
    json.replace(json.find(from), std::strlen(from), to);
    return glb(json, small_data());
  };
  EXPECT_FALSE(Model3D::read(changed(R"("children":[1])", R"("children":[0])"))) << "a node that holds itself";
  // At 12 bytes a point this needs 48,000,000,000 bytes, more than 32 bits can count.
  EXPECT_FALSE(Model3D::read(changed(R"("count":3)", R"("count":4000000000)")));
  EXPECT_FALSE(Model3D::read(changed(R"("nodes":[0])", R"("nodes":[7])")));
  EXPECT_FALSE(Model3D::load("assets/board3d/none.glb"));
  EXPECT_TRUE(Model3D::load("assets/board3d/pack_standard.glb"));
}

}  // namespace
}  // namespace qm
