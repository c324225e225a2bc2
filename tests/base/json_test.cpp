/*
 * Checks how JSON text is parsed, written, compared and read field by field. Whole numbers and
 * reals count as different kinds, which runs through the writing and the comparing. A failed parse
 * gives null and fills a JsonError, so the error and not the value tells a fault from a JSON null.
 * The last case takes a value through a file in the user folder.
 */
#include "base/json.h"

#include "support/fixture.h"

namespace qm {
namespace {

TEST(JsonText, TellsWholeNumbersFromReals) {
  const Json value =
      parse_json(R"({"b":3.0,"a":[3,0.1,-2,18446744073709551615],"c":{"z":null,"y":"ñ\u0001\n\"\u00e1"}})");
  EXPECT_EQ(write_json(value),
            "{\"a\":[3,0.1,-2,18446744073709551615],\"b\":3.0,\"c\":{\"y\":\"ñ\\u0001\\n\\\"á\",\"z\":null}}");
  // The text up to the end of list "a" is 36 characters long, 20 of them digits of its last
  // number, so the cut starts at the comma before "b".
  EXPECT_EQ(canonical_json(value).substr(36, 6), ",\"b\":3");
  EXPECT_EQ(value.dump().substr(0, 8), "{\"b\":3.0");  // members keep their order
  EXPECT_TRUE(restore_ints(value)["b"].is_number_integer());
  // 1e16 lies beyond 2^53, from where a double no longer holds every whole number, so it stays a
  // real.
  EXPECT_TRUE(restore_ints(Json(1e16)).is_number_float());
}

// The order of members does not count, the order of a list does. 3 and 3.0 differ at any depth,
// and a list that merely begins like the other is not the same.
TEST(JsonText, ComparesDeeply) {
  struct {
    const char *a, *b;
    bool same;
  } const cases[] = {
      {R"({"a":1,"b":[2]})", R"({"b":[2],"a":1})", true},
      {"3", "3.0", false},
      {"[1,2]", "[2,1]", false},
      {R"({"a":1})", R"({"b":1})", false},
      {"[]", "{}", false},
      {"null", "0", false},
      {R"({"a":{"b":3}})", R"({"a":{"b":3.0}})", false},
      {"[1]", "[1,1]", false},
      {R"("a")", R"("a")", true},
  };
  for (const auto& c : cases) EXPECT_EQ(same_json(parse_json(c.a), parse_json(c.b)), c.same) << c.a << " " << c.b;
}

TEST(JsonText, NamesTheLineOfAFault) {
  // A missing colon, empty text, a comma before the bracket, text after the end, a byte that is
  // not UTF-8, and a number too large for a double. The 100,000 open brackets must end in an error
  // and not use up the stack.
  struct {
    std::string text;
    int line;
  } const cases[] = {
      {"{\n\"a\": 1,\n\"b\" 2}", 3}, {"", 1}, {"[1,\n]", 2}, {"{} x", 1}, {"\"\xff\"", 1}, {"[1e999]", 1},
      {std::string(100'000, '['), 1}};
  for (const auto& c : cases) {
    JsonError error;
    EXPECT_TRUE(parse_json(c.text, &error).is_null());
    EXPECT_EQ(error.line, c.line) << c.text.substr(0, 20) << ": " << error.message;
    EXPECT_FALSE(error.empty());
  }
  JsonError error;
  EXPECT_TRUE(parse_json("null", &error).is_null());
  EXPECT_TRUE(error.empty());
}

TEST(JsonText, ARepeatedKeyReplacesTheValueAndKeepsItsPlace) {
  // A small and a large object must behave alike. With 3 members the text holds k0, k1, k2 and k1
  // again, which gives three members with "new" in second place.
  for (int members : {3, 100}) {
    std::string text = "{";
    for (int i = 0; i < members; ++i) text += "\"k" + std::to_string(i) + "\":{\"i\":" + std::to_string(i) + "},";
    const Json value = parse_json(text + "\"k1\":\"new\"}");
    EXPECT_EQ(value.size(), static_cast<size_t>(members));
    EXPECT_EQ(value.begin().key(), "k0");
    EXPECT_EQ(std::next(value.begin()).value(), "new");
    EXPECT_EQ(value["k" + std::to_string(members - 1)]["i"], members - 1);
  }
}

TEST(JsonText, FieldsOfAnotherKindGiveTheDefault) {
  const Json record = parse_json(R"({"text":"a","number":2.9,"huge":1e30,"flag":true,"list":[1]})");
  EXPECT_EQ(get_text(record, "text", "x") + get_text(record, "number", "x"), "ax");
  // A real is cut towards zero, 2.9 to 2; 1e30 below does not fit an int and gives the default.
  EXPECT_EQ(get_int(record, "number"), 2);
  EXPECT_EQ(get_int(record, "text", 7), 7);
  EXPECT_EQ(get_int(record, "huge", 7), 7);
  EXPECT_EQ(get_bool(record, "number", true), true);
  EXPECT_EQ(get_list(record, "list").size(), 1u);
  EXPECT_TRUE(get_record(record, "list").is_object());
  const Json number = 3;
  // Looking for a member in something that is not an object gives null and does not throw.
  EXPECT_EQ(find(number, "text"), nullptr);
  // The parsed record is a temporary that may be gone before the loop's first round, so the list
  // cannot be a reference into it.
  for (const Json& entry : get_list(parse_json(R"({"list": [7]})"), "list"))  // it outlives the record
    EXPECT_EQ(entry, 7);
}

class JsonFile : public Fixture {};

TEST_F(JsonFile, SavesAndLoads) {
  const Json value = parse_json(R"({"b":[1,{"c":2.0}],"a":{},"e":[]})");
  // The folders deep/er do not exist yet, so saving has to create them. The last argument asks for
  // the indented form.
  ASSERT_TRUE(save_json(user_path("deep/er/file.json"), value, true));
  EXPECT_EQ(read_user_file("deep/er/file.json"),
            "{\n\t\"a\": {},\n\t\"b\": [\n\t\t1,\n\t\t{\n\t\t\t\"c\": 2.0\n\t\t}\n\t],\n\t\"e\": []\n}\n");
  EXPECT_TRUE(same_json(load_json(user_path("deep/er/file.json")), value));
  JsonError error;
  // A file that is missing reports through the same error as a fault in the text.
  EXPECT_TRUE(load_json(user_path("none.json"), &error).is_null());
  EXPECT_FALSE(error.empty());
}

}  // namespace
}  // namespace qm
