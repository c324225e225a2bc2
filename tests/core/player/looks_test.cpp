/*
 * Checks that cosmetics, whether chosen here, read from files or received from a rival, end up as
 * values the game knows. The tests write manifests, settings, pictures and a finishes file into
 * the user's folder and let the modules read them back. Those modules share static state such as
 * folder roots, paths and callbacks, so a test sets its source before asking, and clears a
 * callback or a cache where that matters. Card backs are also the base of the pack finishes, so
 * both kinds of test prepare them in the same way.
 */
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "core/catalogue/card_renames.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "core/player/card_look.h"
#include "core/player/cosmetics.h"
#include "core/player/pack_finishes.h"
#include "core/settings.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Names = std::vector<std::string>;

class Looks : public Fixture {
 protected:
  // Card backs of the test's own, by folder name and manifest.
  void use_backs(const std::vector<std::pair<std::string, std::string>>& manifests) {
    const std::string root = user_path("backs");
    // Backs from an earlier call would otherwise still be listed beside the new ones.
    delete_folder(root);
    for (const auto& [id, manifest] : manifests) write_file(root + "/" + id + "/manifest.json", manifest);
    Cosmetics::lab_backs_root = root;
    // Comes last, when the manifests are written and the root points at them.
    Cosmetics::reload_lab_backs();
  }
};

// Cosmetics

TEST_F(Looks, CardBacksAreTheFoldersWithAManifest) {
  Names warnings;
  // The receiver holds a reference to the local list, so it has to be removed before the test
  // ends.
  const int receiver = add_log_receiver([&](const LogLine& line) { warnings.push_back(line.text); });
  // Only two of these six are usable. The capital letters and the unreadable manifest earn a
  // warning, while the names starting with "_" or "." are passed over silently.
  use_backs(
      {{"zinc",
        R"({"back_style": {"color_a": "ffffff", "color_b": "no colour"}, "name": {"fr": " Zinc ", "en": " "}})"},
       {"default", R"({"back_style": {"color_a": "ffffff"}, "layers": [1, {"back_design": {"color_a": "ff0000"}}]})"},
       {"Big-One", "{}"},
       {"_template", "{}"},
       {".hidden", "{}"},
       {"broken", "{"}});
  // A folder without a manifest is skipped without a warning.
  make_folders(user_path("backs/empty"));
  EXPECT_EQ(Cosmetics::back_ids(), (Names{"default", "zinc"}));
  EXPECT_EQ(warnings, (Names{"Cosmetics: card back folder 'Big-One' skipped (the id must be a [a-z0-9_]{1,32} slug)",
                             "Cosmetics: card back 'broken' has no readable manifest"}));
  // The colour in the layer's back_design wins over the one in back_style, and the stray number
  // among the layers does no harm.
  EXPECT_EQ(Cosmetics::back_spec("default").base, Color(1, 0, 0));
  EXPECT_EQ(Cosmetics::back_spec("zinc").base, Color(1, 1, 1));
  // A colour that can't be read leaves the standard one in its place.
  EXPECT_EQ(Cosmetics::back_spec("zinc").line, BackColors{}.line);
  // There is no German name and the English one is blank, so the French one is taken and trimmed.
  EXPECT_EQ(Cosmetics::lab_display_name(parse_json(R"({"name": {"fr": " Zinc ", "en": " "}})"), "zinc", "de_DE"),
            "Zinc");
  EXPECT_EQ(Cosmetics::lab_display_name({{"name", {{"es", "Cinc"}, {"en", "Zinc"}}}}, "zinc", "es_MX"), "Cinc");
  // Without a name the id itself is turned into words.
  EXPECT_EQ(Cosmetics::lab_display_name({}, "deep_sea", "en"), "Deep Sea");
  remove_log_receiver(receiver);
}

TEST_F(Looks, ValuesFromOutsideBecomeKnownOnes) {
  use_backs({{"arcane", "{}"}});
  // "arcane" exists, yet a path or a list that merely contains it must not match. Values of the
  // wrong type end as the default too.
  for (const Json& value : {Json("../arcane"), Json("none"), Json(3), Json(), Json::array({"arcane"})}) {
    EXPECT_EQ(Cosmetics::sanitize_card_back(value), "default");
    EXPECT_EQ(Cosmetics::sanitize_avatar(value), "default");
  }
  // The result has two places in any case, and one that was not sent gets the default cosmetics.
  const auto pair = Cosmetics::pair(parse_json(R"([{"card_back": "arcane", "avatar": "moon"}])"));
  EXPECT_EQ(pair[0], (WornCosmetics{"arcane", "moon"}));
  EXPECT_EQ(pair[1], WornCosmetics{});
  EXPECT_EQ(Cosmetics::pair({})[0], WornCosmetics{});

  // Invisible marks and line breaks are taken out, and at most 24 characters stay. In the row with
  // 23 letters, a space and a "y", the cut leaves the space at the end, so trimming has to follow
  // the cut to give 23.
  const struct {
    Json name;
    std::string clean;
  } NAMES[] = {{"\u202Eabc", "abc"},
               {std::string(30, 'x'), std::string(24, 'x')},
               {"  Ana  ", "Ana"},
               {5, ""},
               {"a\nb\u200B", "ab"},
               {std::string(23, 'x') + " y", std::string(23, 'x')},
               {"\u00D1and\u00FA", "\u00D1and\u00FA"}};
  for (const auto& one : NAMES) EXPECT_EQ(Cosmetics::sanitize_name(one.name), one.clean);
}

TEST_F(Looks, LevelRewardsUnlockCosmetics) {
  EXPECT_EQ(Cosmetics::unlock_level("avatar", "nova"), 14);
  // A level reward stays locked until its "avatar:" entry is among the unlocked ones; an avatar
  // such as "moon" needs no entry.
  EXPECT_FALSE(Cosmetics::is_unlocked("avatar", "nova", {}));
  EXPECT_TRUE(Cosmetics::is_unlocked("avatar", "nova", {"avatar:nova"}));
  EXPECT_TRUE(Cosmetics::is_unlocked("avatar", "moon", {}));
  EXPECT_NE(Cosmetics::source_text("avatar", "nova").find("14"), std::string::npos);
  for (const Avatar& avatar : Cosmetics::AVATARS) {
    // Each avatar in the table needs a name text and a glyph from COSMETIC_GLYPHS, so a new one
    // must be added there as well.
    EXPECT_TRUE(I18n::has_text(Cosmetics::avatar_name_key(std::string(avatar.id)))) << avatar.id;
    EXPECT_TRUE(contains(COSMETIC_GLYPHS, avatar.glyph));
  }
}

// Card looks

TEST_F(Looks, CardLooksAreKeptWithTheSettings) {
  CardRenames::use({{"Old", "New"}});
  write_file(Settings::path(), "");
  Settings::save("sound_level", 2);
  // After the rename both "Old" and "New" mean the same card, and the entry already under the
  // present name wins. "Bad" and "Odd" are malformed and must not spoil the rest.
  Settings::save(
      "looks",
      {{"Old", {{"variant", "holo"}}}, {"New", {{"variant", "gold"}}}, {"Bad", 3}, {"Odd", {{"variant", "X Y"}}}});
  EXPECT_EQ(CardLook::variant_of("New"), "gold");
  EXPECT_EQ(CardLook::variant_of("Odd"), "default");
  static int told;
  told = 0;
  CardLook::on_saved = [] { ++told; };
  // Not a well-formed variant, so nothing is saved and on_saved is not called.
  CardLook::assign("Flare", "Gold Leaf");
  EXPECT_EQ(told, 0);
  CardLook::assign("Flare", "foil");
  Json looks = Settings::record("looks");
  looks["Theirs"] = {{"variant", "foil"}};
  Settings::save("looks", looks);  // in another window
  // Has to start from the file, not from memory, or the look saved by the other window would be
  // lost.
  CardLook::assign("New", "default");
  EXPECT_EQ(told, 2);
  // Forgets what is in memory, so the following checks read what was really written.
  CardLook::reset_for_tests();
  // "New" is gone because wearing the default is kept as having no entry.
  EXPECT_EQ(CardLook::export_all(), (Json{{"Flare", {{"variant", "foil"}}}, {"Theirs", {{"variant", "foil"}}}}));
  EXPECT_EQ(Settings::level("sound_level"), 2);
  // Imported looks are saved, as the reset below shows, but on_saved is not called for them.
  CardLook::import_all({{"Mend", {{"variant", "prism"}}}, {"Flare", {{"variant", "default"}}}});
  EXPECT_EQ(told, 2);
  CardLook::reset_for_tests();
  EXPECT_EQ(CardLook::variant_of("Mend"), "prism");
  EXPECT_EQ(CardLook::variant_of("Flare"), "default");
  CardLook::on_saved = nullptr;
}

TEST_F(Looks, SettingsCutInHalfKeepWhatIsWholeAndABrokenCopy) {
  // The text breaks off inside the looks, while the sound level before them is whole.
  const std::string half = "[game]\nsound_level=2\n\n[card_look]\nlooks={\"Flare\": {\"vari";
  write_file(Settings::path(), half);
  EXPECT_EQ(CardLook::variant_of("Flare"), "default");
  // This save writes the file anew. The old text must first be set aside unchanged as the
  // ".broken" copy.
  CardLook::assign("Mend", "foil");
  EXPECT_EQ(Settings::level("sound_level"), 2);
  EXPECT_EQ(read_file(Settings::path() + ".broken"), half);
}

TEST_F(Looks, ARandomLookIsNeverTheOneWorn) {
  // With two variants, leaving out the worn one leaves a single choice. The result therefore
  // alternates between gold and default whatever the seed.
  CardLook::authored_variants = [](const std::string& name) {
    return name == "A" ? Names{"default", "gold"} : Names{"default"};
  };
  Rng rng(1);
  for (int i = 0; i < 4; ++i) {
    // "A" stands twice in the list but may change only once per call; a second change would bring
    // back the look it started with.
    CardLook::randomize_many({"A", "A", "B"}, rng);
    EXPECT_EQ(CardLook::variant_of("A"), i % 2 == 0 ? "gold" : "default");
    EXPECT_EQ(CardLook::variant_of("B"), "default");
  }
  CardLook::authored_variants = nullptr;
}

TEST_F(Looks, SharedLooksAreCutDownToWhatTheLimitsAllow) {
  Names deck;
  for (int i = 0; i < 50; ++i) {
    deck.push_back(fill("Card %02d", {i}));
    // One card goes without a look, to show that it takes up no place among the shared ones.
    if (i != 5) CardLook::assign(deck.back(), "gold", false);
  }
  const SharedLooks shared = CardLook::shared_for(deck);
  EXPECT_EQ(shared.size(), 40u);
  EXPECT_EQ(shared.count("Card 05"), 0u);
  // At most 40 looks are shared, in deck order. Cards 00 to 40 without 05 make exactly 40, so
  // "Card 40" is the last.
  EXPECT_EQ(shared.rbegin()->first, "Card 40");
  EXPECT_EQ(CardLook::sanitize_shared(CardLook::shared_record(shared)), shared);

  // Only "A" and "D" pass, the latter with 2.9 cut to 2. Mastery 6 is too high and "3" is text, a
  // name of 49 characters is too long, an empty one is no name, and "a/b" is no variant.
  Json received = {{"A", {{"mastery", 3}}},
                   {"B", {{"mastery", 6}}},
                   {"C", {{"mastery", "3"}}},
                   {"D", {{"mastery", 2.9}}},
                   {std::string(49, 'x'), {{"variant", "gold"}}},
                   {"", {{"variant", "gold"}}},
                   {"E", {{"variant", "a/b"}}}};
  EXPECT_EQ(CardLook::sanitize_shared(received), (SharedLooks{{"A", {"default", 3}}, {"D", {"default", 2}}}));
  for (int i = 0; i < 60; ++i) received[std::to_string(i)] = {{"variant", "gold"}};
  EXPECT_EQ(CardLook::sanitize_shared(received).size(), 40u);
  // A pair has two places, so a list of three is refused as a whole.
  EXPECT_TRUE(CardLook::shared_pair({received, received, received})[0].empty());

  // The rival's card never wears the local player's look.
  const CardRef card = intern_card({{"name", "Card 01"}});
  // "Card 01" was given gold above. The explicit plain look has to win over it.
  const Look plain = CardLook::tagged(card, {});
  EXPECT_EQ(CardLook::look_for(card).variant, "gold");
  EXPECT_EQ(CardLook::look_for(card, &plain).variant, "default");
}

// Board skins

TEST_F(Looks, PicturesBecomeSkinsOfTheLocalPlayerOnly) {
  const std::string png = "\x89PNG picture", folder = user_path("downloads/");
  // Either the problem or the id is empty, so joining them gives the one that counts.
  const auto import = [&](const std::string& name, const std::string& bytes) {
    write_file(folder + name, bytes);
    const auto result = BoardSkins::import_image(folder + name);
    return result.problem + result.id;
  };
  EXPECT_EQ(import("Sunset Beach (2).JPG", "\xFF\xD8\xFF\xE0 picture"), "image:sunset_beach_2");
  // The same id again replaces the earlier picture even though the file type differs: only the png
  // is left.
  EXPECT_EQ(import("sunset_beach_2.png", png), "image:sunset_beach_2");
  EXPECT_EQ(list_files(BoardSkins::images_dir()), Names{"sunset_beach_2.png"});
  // No usable character remains in this name, so a standard one is used.
  EXPECT_EQ(import("!!!.png", png), "image:skin");
  EXPECT_EQ(import("a.gif", png), "format");
  EXPECT_EQ(import("a.png", "just text"), "unreadable");
  // The padding makes the file exactly one byte longer than allowed.
  EXPECT_EQ(import("a.png", png + std::string(BoardSkins::MAX_IMAGE_BYTES + 1 - png.size(), ' ')), "size");
  EXPECT_EQ(BoardSkins::import_image(folder + "none.png").problem, "missing");
  EXPECT_EQ(BoardSkins::ids().size(), 10u);

  BoardSkins::save("image:skin");
  // The saved skin is worn on the local player's side only. A picture exists on this device alone,
  // so what is shared in its place is "none".
  EXPECT_EQ(BoardSkins::worn(0), "image:skin");
  EXPECT_EQ(BoardSkins::worn(1), "none");
  EXPECT_EQ(BoardSkins::shared("image:skin"), "none");
  EXPECT_EQ(BoardSkins::shared_pair({"moss_dots", "image:skin"}), (std::array<std::string, 2>{"moss_dots", "none"}));
  // A list without exactly two entries gives nobody a skin, not even the one it names.
  EXPECT_EQ(BoardSkins::shared_pair({"moss_dots"})[0], "none");
  BoardSkins::wear(0, "tide_waves");
  EXPECT_EQ(BoardSkins::worn(0), "tide_waves");
  EXPECT_EQ(BoardSkins::pattern_index("tide_waves"), 6);
  // Deleting the picture that is saved as the choice must also reset the choice, or it would point
  // to a missing file.
  BoardSkins::delete_image("image:skin");
  EXPECT_EQ(BoardSkins::saved(), "none");
}

TEST_F(Looks, APictureIdNeverLeadsOutOfTheFolder) {
  write_file(user_path("secret.png"), "\x89PNG");
  // The folder has to exist, or a path leading through it could fail for that reason alone.
  make_folders(BoardSkins::images_dir());
  for (const char* id : {"image:../secret", "image:", "image:A"}) {
    EXPECT_FALSE(BoardSkins::is_valid(id)) << id;
    BoardSkins::delete_image(id);
  }
  EXPECT_TRUE(file_exists(user_path("secret.png")));
}

// Pack finishes

TEST_F(Looks, EveryCardBackIsAPackFinish) {
  use_backs({{"default", R"({"back_style": {"accent": "1a334d"}})"}, {"arcane", "{}"}});
  // There is no such file, so the finishes come from the card backs alone.
  PackFinishes::config_path = user_path("none.json");
  // The default comes first, although "arcane" precedes it in the alphabet.
  EXPECT_EQ(PackFinishes::ids(), (Names{"default", "arcane"}));
  EXPECT_EQ(PackFinishes::kind_default("collection"), "arcane");
  EXPECT_EQ(PackFinishes::kind_default("standard"), "default");
  EXPECT_EQ(PackFinishes::kind_default("other"), "default");
  // The manifest's red is 0x1a, or 26 / 255 = 0.102. The finish shows 0.298, so a dark accent is
  // lightened.
  EXPECT_NEAR(PackFinishes::entry("default").accent.r, 0.298f, 0.002f);
  EXPECT_NEAR(PackFinishes::entry("arcane").foil.b, 0.0902f, 0.0001f);
}

TEST_F(Looks, FinishesAreNamedInTheLanguageOfTheMoment) {
  I18n::use_language("en");
  // Asked once in each language, so a name kept from the first call would be noticed.
  const std::string english = PackFinishes::display_name("wax_seal");
  I18n::use_language("es");
  EXPECT_NE(PackFinishes::display_name("wax_seal"), english);
}

TEST_F(Looks, TheFinishesFileAddsAndReplaces) {
  use_backs({{"default", "{}"}, {"arcane", "{}"}});
  PackFinishes::config_path = user_path("finishes.json");
  write_file(PackFinishes::config_path, R"({
    "finishes": [{"id": "arcane", "name": "Own"}, {"id": "Not a slug"}, {"id": "night_letter", "card_back": "default", "accent": "ff0000"}],
    "kinds": {"standard": {"default": "gone", "finishes": ["night_letter", "night_letter", "gone"]}, "empty": {"finishes": ["gone"]}}})");
  // An entry with a known id replaces that finish in its place, a new one goes to the end, and a
  // malformed id is dropped.
  EXPECT_EQ(PackFinishes::ids(), (Names{"default", "arcane", "night_letter"}));
  EXPECT_EQ(PackFinishes::entry("arcane").source + PackFinishes::entry("arcane").name, "configOwn");
  // Replacing is complete: an accent missing from the file becomes the standard one and is not
  // taken over from the card back.
  EXPECT_EQ(PackFinishes::entry("arcane").accent, PackFinish{}.accent);
  EXPECT_EQ(PackFinishes::entry("night_letter").source, "config:default");
  EXPECT_EQ(PackFinishes::entry("night_letter").accent, Color(1, 0, 0));
  // The repeated and the unknown ids are dropped, which leaves one of three.
  EXPECT_EQ(PackFinishes::for_kind("standard").size(), 1u);
  // If no listed finish exists, the kind offers all of them.
  EXPECT_EQ(PackFinishes::for_kind("empty").size(), 3u);
  // "arcane" is not offered for this kind and its own default is unknown, so the first finish on
  // the list is used.
  EXPECT_EQ(PackFinishes::default_for("standard", "arcane"), "night_letter");
  EXPECT_EQ(PackFinishes::default_for("collection", "default"), "default");
  EXPECT_EQ(PackFinishes::sanitize(""), "night_letter");
}

}  // namespace
}  // namespace qm
