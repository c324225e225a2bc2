// Facts about the run, clocks, random numbers, digests, log and colors.
#include <set>

#include "base/color.h"
#include "base/json.h"
#include "base/log.h"
#include "base/random.h"
#include "support/fixture.h"

namespace qm {
namespace {

class RunTest : public Fixture {};

TEST_F(RunTest, ReadsOptions) {
  // "--art" is followed by another option and "--last" by nothing, so both are present without a
  // value. "-5" has a single dash and counts as the value of "--seed".
  set_arguments({"--ai", "master", "--hotseat", "--board=tides", "--seed", "-5", "--art", "--last"});
  EXPECT_EQ(option("--ai") + option("--board") + option("--seed"), "mastertides-5");
  // "--ar" must not match "--art", so it gives its default.
  EXPECT_EQ(option("--art", "ia") + option("--last", "x") + option("--ar", "y"), "iaxy");
  EXPECT_TRUE(has_option("--hotseat") && has_option("--board") && !has_option("--hot"));
  // Whole names are compared: the help knows "--board-skin", which does not cover "--board".
  EXPECT_EQ(unknown_option("--ai LEVEL, --hotseat, --board-skin ID, --seed N, --art, --last"), "--board");
  EXPECT_EQ(unknown_option("--ai --hotseat --board --seed --art --last"), "");
}

// The help text decides which options take a value: "--deck ID" uses up the next word, "--hotseat"
// with just a description uses none. An option takes one word at most: in the last case "--shot"
// takes "menu", though its help names PAGE FILE, so "battle" is free and the second "menu" belongs
// to "--deck".
TEST_F(RunTest, FindsItsWordsAmongOptions) {
  constexpr std::string_view HELP = "--locale en|es, --deck ID, --hotseat   on one device; --shot PAGE FILE";
  const std::vector<std::string> cases[] = {
      {"battle", "--locale", "en"}, {"--locale", "en", "battle"}, {"--locale=en", "battle"},
      {"--hotseat", "battle"},      {"--deck", "x", "battle"},    {"--shot", "menu", "battle", "--deck", "menu"},
  };
  for (const auto& given : cases) {
    set_arguments(given);
    EXPECT_EQ(free_words(HELP), std::vector<std::string>{"battle"}) << given[0];
  }
}

// A key with the suffix ".web" replaces the plain one once the feature "web" is on. Until then the
// plain value holds, though both are set.
TEST_F(RunTest, APlatformsBuildSettingWins) {
  EXPECT_FALSE(has_build_setting("quillmark/net/server_url"));
  set_build_setting("quillmark/net/server_url", "a");
  set_build_setting("quillmark/net/server_url.web", "b");
  EXPECT_EQ(build_setting_text("quillmark/net/server_url"), "a");
  set_feature("web", true);
  EXPECT_EQ(build_setting_text("quillmark/net/server_url"), "b");
  EXPECT_EQ(build_setting("none", 3), 3);
}

TEST_F(RunTest, KnowsTouchDevices) {
  // The flags are switched off again before returning, so no case leaks into the next.
  const auto touch_with = [](std::vector<const char*> flags) {
    for (const char* flag : flags) set_feature(flag, true);
    const bool touch = is_touch_device();
    for (const char* flag : flags) set_feature(flag, false);
    return touch;
  };
  // "web" alone is no touch device; "web" together with "ios" is.
  EXPECT_TRUE(touch_with({"touch"}) && touch_with({"mobile"}) && touch_with({"web", "ios"}));
  EXPECT_FALSE(touch_with({}) || touch_with({"web"}));
  // Forcing it outweighs the flags, none of which is set here.
  force_touch_device(true);
  EXPECT_TRUE(touch_with({}));
}

TEST_F(RunTest, AResetRestoresTheStart) {
  const std::string home = environment("HOME");
  set_environment("HOME", "/nowhere");
  // Two changes to one variable: the reset must bring back the value from before the first, not
  // the one before the last.
  set_environment("HOME", std::nullopt);
  set_environment("QUILLMARK_TEST", "1");
  set_arguments({"--x"});
  set_no_display(false);
  set_build_setting("x", 1);
  set_unix_time(5);
  reset_process_state();
  EXPECT_EQ(environment("HOME"), home);
  // This variable was not set at the start, so it has to vanish and the default is given.
  EXPECT_EQ(environment("QUILLMARK_TEST", "none"), "none");
  EXPECT_TRUE(arguments().empty() && no_display() && !has_build_setting("x"));
  // The clock set to 5 has to run on real time again; 1.7e9 is a moment in November 2023.
  EXPECT_GT(unix_time(), 1.7e9);
}

TEST_F(RunTest, ClocksStandUntilTheyAreMoved) {
  EXPECT_EQ(unix_time(), START);
  advance(1.5);
  EXPECT_NEAR(unix_time(), START + 1.5, 1e-6);
  // The same advance moves the steady clock, which starts at 0 in a test.
  EXPECT_EQ(steady_ms(), 1500);
  EXPECT_EQ(steady_seconds(), 1.5);
  // -1 is the last second of 1969, so days must be rounded down and not towards zero. 2000 has a
  // February 29, 2026 has none, and the two neighboring seconds fall on either side of that
  // month's end.
  const std::pair<double, const char*> days[] = {{0, "1970-01-01"},
                                                 {-1, "1969-12-31"},
                                                 {951'782'400, "2000-02-29"},
                                                 {1'772'323'199, "2026-02-28"},
                                                 {1'772'323'200, "2026-03-01"},
                                                 {4'107'542'400, "2100-03-01"}};
  for (const auto& [seconds, day] : days) {
    EXPECT_EQ(utc_date(seconds), day);
    EXPECT_EQ(time_of(utc_time(seconds)), seconds);
  }
  EXPECT_EQ(utc_time(3661), "1970-01-01T01:01:01Z");
  // Text that is no time gives 0, the same as the first second of 1970.
  EXPECT_EQ(time_of("tomorrow"), 0);
}

// These numbers are in saved matches and seeds: they never change.
TEST_F(RunTest, ChanceRepeatsEverywhere) {
  Rng random(42);
  const uint32_t first = random.next(), second = random.next();
  EXPECT_EQ(first, 3270867926u);
  EXPECT_EQ(second, 1795671209u);
  std::vector<int> list = {1, 2, 3, 4, 5, 6, 7, 8};
  // Copied before the shuffle, so the draws of one generator leave the other where it was.
  Rng copy = random;
  random.shuffle(list);
  EXPECT_EQ(list, std::vector<int>({7, 1, 5, 8, 3, 6, 2, 4}));
  // Both calls give the lower bound, also when the upper one is smaller: 5 + 5 = 10.
  EXPECT_EQ(copy.range(5, 5) + copy.range(5, 1), 10);  // without a choice, nothing is drawn
  EXPECT_EQ(stable_hash(3, "ab", "c"), 17042172629010835021u);
  // The borders between parts enter the hash, though both pairs join to "abc".
  EXPECT_NE(stable_hash("ab", "c"), stable_hash("a", "bc"));
  EXPECT_EQ(hash32("Pyromancer"), 2412035195u);
}

TEST_F(RunTest, ChanceIsFair) {
  Rng random(7);
  int counts[6] = {};
  for (int i = 0; i < 60'000; ++i) {
    // Both ends are included: -2 to 3 are six values, and adding 2 makes them the indexes 0 to 5.
    ++counts[random.range(-2, 3) + 2];
    const double real = random.real();
    ASSERT_TRUE(real >= 0 && real < 1);
  }
  // 60,000 draws over six values give 10,000 each. The standard deviation is about 91, so 400
  // leaves more than four of them, and the fixed seed repeats the same counts in each run.
  for (int count : counts) EXPECT_NEAR(count, 10'000, 400);
  std::set<int> signs;
  // The full range has 2^32 values, a count that would wrap to 0 in 32 bits. Both signs have to
  // turn up.
  for (int i = 0; i < 50; ++i) signs.insert(random.range(INT32_MIN, INT32_MAX) < 0);
  EXPECT_EQ(signs.size(), 2u);
}

TEST_F(RunTest, Digests) {
  EXPECT_EQ(md5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(md5("The quick brown fox jumps over the lazy dog"), "9e107d9d372bb6826bd81d3542a419d6");
  EXPECT_EQ(sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  // 56 bytes leave no room in a 64-byte block for the padding mark and the length, so a second
  // block is needed.
  EXPECT_EQ(sha256("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"),
            "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1");
  EXPECT_EQ(sha256(std::string(1'000'000, 'a')), "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0");
  EXPECT_EQ(random_bytes(300).size(), 300u);
  EXPECT_NE(random_bytes(16), random_bytes(16));
}

TEST_F(RunTest, FaultsReachReceivers) {
  std::vector<std::string> heard;
  // The receiver logs a warning of its own while it is being called. If that came back to it, the
  // calls would never end.
  const int number = add_log_receiver([&](const LogLine& line) {
    heard.push_back(line.text + (line.kind == LogKind::error ? " error" : " warning"));
    QM_WARN("a receiver that fails itself is not told again");
  });
  QM_ERROR("one");
  QM_WARN("two");
  remove_log_receiver(number);
  QM_ERROR("three");
  EXPECT_EQ(heard, std::vector<std::string>({"one error", "two warning"}));
}

TEST_F(RunTest, ReadsColours) {
  // Also proves that hex can be evaluated while compiling.
  static_assert(Color::hex("#ff0000") == Color(1, 0, 0));
  for (const char* text : {"1b2346", "1b234680", "ffffffff"}) {
    const Color color = Color::parse(text).value();
    // The alpha digits are asked for just where the text has eight digits, so each text must come
    // back unchanged.
    EXPECT_EQ(color.to_hex(std::string_view(text).size() == 8), text);
  }
  // Four digits are doubled one by one: f00a becomes ff0000aa. The "#" may be missing, and case
  // does not matter.
  EXPECT_EQ(Color::hex("f00a"), Color::hex("#FF0000AA"));
  EXPECT_EQ(Color::parse("Gold"), Color::hex("ffd700"));
  // "+1+1+1" has the right length, and a number parser that allows signs would accept its pairs.
  for (const char* wrong : {"", "12345", "1234567", "nothing", "gggggg", "+1+1+1"}) {
    EXPECT_FALSE(Color::parse(wrong));
    EXPECT_EQ(Color::hex(wrong), Color());
  }
}

}  // namespace
}  // namespace qm
