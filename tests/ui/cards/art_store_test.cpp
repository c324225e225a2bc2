/*
 * Plays the art store and the card thumbnails against a small server that runs inside the test.
 * offer() puts a picture and the manifest that lists it on the server, open_store() logs the
 * store's two signals in `told`, and hear() moves frames and server on together until enough is
 * logged. It then hands over the log and empties it. Tests offer before they open the store, so
 * that the first manifest fetched already lists the pictures.
 */
#include "ui/cards/art_store.h"

#include "base/digest.h"
#include "base/files.h"
#include "base/json.h"
#include "base/text.h"
#include "support/small_server.h"
#include "ui/cards/card_thumb.h"
#include "ui/cards/card_thumbs.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ArtStoreTest : public PlayTest {
 protected:
  ArtStoreTest() { ArtStore::reset("art_cache", server.url()); }
  // `forced` is static and would otherwise stay set for the tests that follow.
  ~ArtStoreTest() override { ArtStore::reset(), CardThumbs::forced = false; }

  // The name comes from the content alone, so two keys with the same body share one file and one
  // address.
  static std::string file_of(std::string_view body) { return sha256(body).substr(0, 16) + ".webp"; }
  // A given `digest` replaces the true one, which makes a picture that fails its check. The
  // manifest has digests in upper case, so the comparison must not depend on case. `list` keeps
  // earlier entries, and each call publishes all of them again.
  void offer(const std::string& key, const std::string& body, std::string digest = "") {
    server.files["/" + file_of(body)] = body;
    list["art"][key] = {{"file", file_of(body)}, {"sha256", upper(digest.empty() ? sha256(body) : digest)}};
    server.files["/manifest.json"] = list.dump();
  }
  // Call it once for each store, as a second call would connect the log again. Without a delay,
  // failed tries repeat within the frames that wait() draws.
  ArtStore& open_store() {
    ArtStore& store = *ArtStore::shared();
    store.retry_delay = 0;
    store.art_ready.connect([this](const std::string& key, const std::string&) { told.push_back("+" + key); });
    store.art_failed.connect([this](const std::string& key) { told.push_back("-" + key); });
    return store;
  }
  // Until `done`, or much longer than it could take.
  template <class Done>
  bool wait(const Done& done) {
    // Store and server take turns, since neither gets on without the other. `done` is asked before
    // each round, so a condition that already holds costs no frame.
    for (int i = 0; i < 2000 && !done(); ++i) stage.frame(), server.step();
    return done();
  }
  // When time runs out this returns what was logged so far, and the comparison then shows what is
  // missing.
  std::string hear(size_t count) {
    wait([&] { return told.size() >= count; });
    return join(std::exchange(told, {}), " ");
  }
  int asked_for(const std::string& body) {
    return static_cast<int>(std::count(server.asked.begin(), server.asked.end(), "/" + file_of(body)));
  }

  SmallServer server;
  Json list;
  std::vector<std::string> told;
};

TEST_F(ArtStoreTest, WhereThePicturesAre) {
  const std::vector<std::string> usual = arguments();
  // Each row leaves one more source blank: the override wins over the argument, and that over the
  // environment. "-" is an answer too: it means no server, even with the other two set. Spaces
  // around an address and a slash at its end are dropped.
  struct {
    const char *chosen, *argument, *environment, *url;
  } const cases[] = {{"http://a/", "http://b", "http://c", "http://a"},
                     {"-", "http://b", "http://c", ""},
                     {"", " http://b ", "http://c", "http://b"},
                     {"", "", " http://c/ ", "http://c"}};
  for (const auto& c : cases) {
    ArtStore::base_url_override = c.chosen;
    set_arguments(*c.argument ? std::vector<std::string>{"--art-url", c.argument} : std::vector<std::string>());
    set_environment(ArtStore::ENV_VAR, c.environment);
    EXPECT_EQ(ArtStore::resolve_base_url(), c.url);
  }
  // The last row left override and argument blank, so with the environment cleared only the page's
  // folder can decide.
  set_environment(ArtStore::ENV_VAR, "");
  set_feature("web", true);
  for (const auto& [page, url] : {std::pair("http://host/game/", "http://host/game/art"), {"file:///game/", ""}}) {
    ArtStore::page_folder = page;
    EXPECT_EQ(ArtStore::resolve_base_url(), url);
  }
  set_arguments(usual);
}

TEST_F(ArtStoreTest, OnlyPlainFileNamesAreListed) {
  std::string text =
      R"({"art":{"good":{"file":"0123abcd.webp","sha256":"AB"},"no digest":{"file":"0123abcd.webp"},"list":[]}})";
  Json all = parse_json(text);
  // One fault each: capitals, a path, another ending, seven digits where eight pass, and nothing
  // at all.
  for (const char* file : {"0123ABCD.webp", "../0123abcd.webp", "0123abcd.png", "0123abc.webp", ""})
    all["art"][file] = {{"file", file}, {"sha256", "x"}};
  const ArtStore::Manifest manifest = ArtStore::parse_manifest(all.dump());
  ASSERT_EQ(manifest.size(), 1u);
  EXPECT_EQ(manifest[0].first + manifest[0].second.sha256, "goodab");
  for (const char* broken : {"", "[]", "{", R"({"art":3})"}) EXPECT_TRUE(ArtStore::parse_manifest(broken).empty());
}

TEST_F(ArtStoreTest, PicturesAreFetchedOnceCheckedAndKept) {
  // Two keys share one body, and the third is listed with the digest of something else.
  offer("owl", "hoot"), offer("owl again", "hoot"), offer("forged", "boo", sha256("not boo"));
  ArtStore& store = open_store();
  int called = 0;
  // Its callback would add 100, so a count of exactly 1 proves that a freed control is no longer
  // called.
  auto& gone = stage.root().add<Control>();
  store.notify_when_ready("owl", stage.root(), [&](const std::string&) { ++called; });
  store.notify_when_ready("owl", gone, [&](const std::string&) { called += 100; });
  gone.free_later();
  store.prefetch({"owl", "owl again"});
  EXPECT_TRUE(store.is_pending("owl"));
  EXPECT_EQ(hear(2), "+owl +owl again");
  EXPECT_EQ(called, 1);
  EXPECT_EQ(asked_for("hoot"), 1);
  EXPECT_EQ(read_file(store.cached_path("owl")), "hoot");
  store.request("forged"), store.request("unlisted");
  // "unlisted" fails first because the manifest alone settles it, while "forged" is fetched three
  // times before it is given up.
  EXPECT_EQ(hear(2), "-unlisted -forged");
  EXPECT_EQ(asked_for("boo"), 3);
  store.request("forged");
  EXPECT_EQ(hear(1), "-forged");
  EXPECT_EQ(asked_for("boo"), 3) << "given up for this run";
  // lacks() speaks of the manifest only: a listed picture that could not be fetched is not
  // lacking.
  EXPECT_TRUE(store.lacks("unlisted") && !store.lacks("forged"));
}

TEST_F(ArtStoreTest, TheListOfTheLastRunServesWithoutAServer) {
  offer("owl", "hoot"), offer("fox", "yip");
  open_store().prefetch({"owl", "fox"});
  hear(2);
  // The cache folder stays the same, so the new store finds what the old one kept. The comparison
  // relies on the settled states coming after `loading` in the enum.
  const auto start_again = [&] {
    ArtStore::reset("art_cache", server.url());
    stage.settle();
    ArtStore& store = open_store();
    wait([&] { return store.manifest_state > ArtStore::ManifestState::loading; });
    return &store;
  };
  server.files.clear();
  ArtStore* store = start_again();
  EXPECT_EQ(store->manifest_state, ArtStore::ManifestState::ready);
  EXPECT_NE(store->cached_path("owl"), "");
  list = {};
  offer("fox", "yip");
  // Taken before the restart, since afterwards the store has no path for a key that is not listed.
  const std::string owl = store->cached_path("owl");
  store = start_again();
  EXPECT_EQ(store->cached_path("owl"), "");
  EXPECT_FALSE(file_exists(owl)) << "the new list has no owl";
  EXPECT_NE(store->cached_path("fox"), "");
}

TEST_F(ArtStoreTest, ASilentServerIsGivenUp) {
  ArtStore& store = open_store();
  store.request("owl");
  EXPECT_EQ(hear(1), "-owl");
  EXPECT_EQ(store.manifest_state, ArtStore::ManifestState::unavailable);
  // All three requests are tries for the manifest; without it no picture is asked for.
  EXPECT_EQ(server.asked.size(), 3u);
}

// ----- Pictures of cards in long lists

TEST_F(ArtStoreTest, ThumbnailsLoadAFewAFrameAndOnlyNearTheScreen) {
  Image dot(2, 2);
  write_user_file("dot.png", "");
  ASSERT_TRUE(dot.save_png(user_path("dot.png")));
  const CardRef card = intern_card(Json{{"name", "Owl"}, {"type", "unit"}, {"faction", "wild"}});
  offer(CardThumbs::key(card), read_user_file("dot.png"));
  // Fetched beforehand, so that the frames counted below only have to load it.
  open_store().request(CardThumbs::key(card));
  hear(1);
  std::vector<CardThumb*> thumbs;
  // One more than a frame may load, all at the same place on the screen, so the last has to wait
  // for the second frame.
  for (int i = 0; i < CardThumb::PER_FRAME + 1; ++i) {
    auto& place = stage.root().add<Control>();
    place.set_rect({{}, CardView::SIZE});
    thumbs.push_back(&place.add<CardThumb>());
    thumbs.back()->setup(card, {}, CardView::SIZE);
  }
  const auto shown = [&] {
    return std::count_if(thumbs.begin(), thumbs.end(), [](CardThumb* thumb) { return thumb->has_picture(); });
  };
  stage.frame();
  EXPECT_EQ(shown(), CardThumb::PER_FRAME);
  stage.frame();
  EXPECT_EQ(shown(), CardThumb::PER_FRAME + 1);
  const float height = stage.size().y;
  for (const auto& [screens, keeps] : {std::pair(2.5f, true), std::pair(3.5f, false)}) {
    static_cast<Control*>(thumbs[0]->parent())->set_position({0, screens * height});
    // A thumbnail looks at its distance only now and then, so a whole interval has to pass before
    // the result counts.
    for (int i = 0; i < CardThumb::CHECK_EVERY; ++i) stage.frame();
    EXPECT_EQ(thumbs[0]->has_picture(), keeps) << screens;
  }
}

TEST_F(ArtStoreTest, ACardWithoutAThumbnailShowsItsFace) {
  // Gives the server a manifest that does not list the owl's thumbnail.
  offer("other", "x");
  open_store();
  CardThumbs::forced = true;
  const auto listed = [&](ShownStats stats) {
    CardView& view = stage.root().add<CardView>();
    view.setup(intern_card(Json{{"name", "Owl"}, {"type", "unit"}, {"faction", "wild"}}), {.picture = true},
               std::move(stats));
    return &view;
  };
  // A thumbnail cannot show changed stats, so the face is there at once. The plain card has none
  // until the store knows that its thumbnail is lacking.
  EXPECT_EQ(listed({.atk = 3})->faces().size(), 1u);
  CardView* plain = listed({});
  EXPECT_TRUE(plain->faces().empty());
  EXPECT_TRUE(wait([&] { return plain->faces().size() == 1; }));
}

}  // namespace
}  // namespace qm
