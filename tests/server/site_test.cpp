// The game's page and what it must not give away.
#include "server/site.h"

#include "base/files.h"
#include "support/fixture.h"

namespace qm {
namespace {

// Sends requests straight to a Site, with no network between, and checks the replies. Others
// stands behind it and answers 404 with the body "others", so that body shows that the Site passed
// a request on. SiteTest fills a fresh folder, and its helper turns each answer into a PageReply
// to compare.
class Others : public HttpPages {
 public:
  void take(const PageRequest&, const Answer& answer) override { answer({404, "others"}); }
};

class SiteTest : public Fixture {
 protected:
  SiteTest() {
    // Each file holds its own path, so a reply's body tells which file was served.
    for (const char* file :
         {"site/index.html", "site/game-1.js", "site/game-1.js.br", "site/art/manifest.json", "secret.txt"})
      write_user_file(file, file);
  }
  PageReply ask(const std::string& path, const std::string& header = "", const std::string& value = "",
                const std::string& method = "GET") {
    PageReply got;
    // The callback writes to a local by reference, so the answer must come before `take` returns.
    site.take({method, path, "", {{header, value}}, "", ""}, [&](PageReply reply) { got = std::move(reply); });
    // A reply may name a file instead of carrying text; reading it here lets tests compare `body`
    // either way.
    if (!got.file.empty()) got.body = read_file(got.file);
    return got;
  }
  static std::string header(const PageReply& reply, std::string_view wanted) {
    for (const auto& [name, value] : reply.headers)
      if (name == wanted) return value;
    return "";
  }

  Others others;
  // Built after Fixture has set the user folder, but before the constructor's body writes the
  // files.
  Site site{user_path("site"), others};
};

TEST_F(SiteTest, ServesItsFilesAndPassesOnTheRest) {
  EXPECT_EQ(ask("/").body, "site/index.html");
  EXPECT_EQ(ask("/").type, "text/html; charset=utf-8");
  EXPECT_EQ(ask("/game-1.js").body, "site/game-1.js");
  EXPECT_EQ(ask("/art/manifest.json").body, "site/art/manifest.json");
  for (const char* elsewhere : {"/healthz", "/art", "/art/", "/../secret.txt", "/art/../../secret.txt", "/.hidden",
                                "//etc/passwd", "/%2e%2e/secret.txt", ""})
    EXPECT_EQ(ask(elsewhere).body, "others") << elsewhere;
  EXPECT_EQ(ask("/", "", "", "POST").body, "others");
}

TEST_F(SiteTest, IsPackedAndKeptAsTheBrowserAllows) {
  const PageReply packed = ask("/game-1.js", "accept-encoding", "gzip, br");
  EXPECT_EQ(packed.body, "site/game-1.js.br");
  EXPECT_EQ(header(packed, "Content-Encoding"), "br");
  EXPECT_NE(header(packed, "Cache-Control").find("immutable"), std::string::npos);
  const PageReply page = ask("/");
  EXPECT_EQ(header(page, "Cache-Control"), "no-cache");
  // Sending back the page's own ETag must give 304 without a body.
  const PageReply again = ask("/", "if-none-match", header(page, "ETag"));
  EXPECT_EQ(again.status, 304);
  EXPECT_EQ(again.body, "");
}

}  // namespace
}  // namespace qm
