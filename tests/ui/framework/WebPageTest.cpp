/*
 * Checks how HTML is split into blocks and how the simple web view shows a page, is closed and
 * reports a page it can't load. The parser tests need no engine and compare the blocks as text
 * through Read. The view tests run the booted screens on top of HomeTest, whose server supplies
 * one of the addresses.
 */
#include "engine/ui/graphics/Text.h"
#include "tests/online/net/HomeTest.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/web/HtmlBlocks.h"
#include "ui/framework/web/SimpleWebView.h"

namespace Qel {
namespace {

using namespace testing;

// Each block as "Kind(address): text|text".
std::string Read(std::string_view html) {
  std::string read;
  for (const HtmlBlock& block : ReadHtml(html)) {
    read += fmt::format("{}({}): {}\n", NameOf(block.kind), block.address, fmt::join(block.texts, "|"));
  }
  return read;
}

TEST(HtmlBlocksTest, APageIsReadInItsBlocks) {
  // Title, style, comment and script contents vanish, even with a "<" inside the script. Line
  // breaks in the source shrink to one space while br gives a real one, an unknown entity and a
  // lone "&" stay as written, and a list item without an end tag ends at the next one.
  EXPECT_EQ(Read("<!DOCTYPE html><title>No</title><style>p {}</style><H1 class=x>News</H1>"
                 "<p>Two\n  <b>bold</b> words<br>and &lt;more&gt; &#x3042;&#12356; &unknown; &</p>"
                 "<!-- <p>no</p> --><script>if (1 < 2) no()</script><ul><li>One<li>Two</ul>"),
            "Heading(): News\nParagraph(): Two bold words\nand <more> あい &unknown; &\n"
            "Paragraph(): • One\nParagraph(): • Two\n");
  // Loose text around a link becomes paragraphs of its own, and an empty cell keeps its place in
  // the row, hence "1||3".
  EXPECT_EQ(Read(R"(See <a href="a?b=1&amp;c">this</a>.<img alt=x src='p.png'><tr><td>1</td><td></td><td>3</td></tr>)"),
            "Paragraph(): See\nLink(a?b=1&c): this\nParagraph(): .\nPicture(p.png): \nRow(): 1||3\n");
  // A heading inside a cell breaks the row up into ordinary blocks, and a picture inside a link
  // comes out before the link.
  EXPECT_EQ(Read("<tr><td><h3>A</h3></td><td>B</td></tr><a href=x><img src=p>More</a>"),
            "Heading(): A\nParagraph(): B\nPicture(p): \nLink(x): More\n");
}

TEST(HtmlBlocksTest, MalformedPagesDoNoHarm) {
  // The numeric references include a lone surrogate and a number far beyond Unicode's last code
  // point.
  for (const std::string_view html : {"", "<", "<a href", "<a href=>x", "<img src=\"", "&#xD800;&#;&;&#99999999999;",
                                      "<!--", "<script>", "</td></tr></a>", "<h1", "<tr><td>"}) {
    EXPECT_LE(ReadHtml(html).size(), 1u) << html;
  }
}

using WebViewTest = WithScreens<HomeTest>;

TEST_F(WebViewTest, APageOpensInTheGameAndTheBackKeyClosesIt) {
  const Task<> reading = WebViewHelper::ShowSimpleWebView({.html = "<html><h1>Road <size=9>works</h1>"});
  const auto screen = Shown<SimpleWebPresenter>()[0];
  std::string shown;
  for (const Ref<Text>& text : screen->object->GetAllInChildren<Text>()) shown += text->PlainText() + "\n";
  EXPECT_THAT(shown, HasSubstr("Road works\n"));
  Play("wait 0.5; key Escape");
  Await(reading);
  // The reference turns false once its screen is destroyed, so closing must do more than hide it.
  EXPECT_FALSE(screen);

  // Awaited with no key or tap played, so this call has to end by itself.
  Await(WebViewHelper::ShowSimpleWebView(std::string()));
}

TEST_F(WebViewTest, APageThatDoesNotComeIsToldOf) {
  // The first address is meant to refuse the connection, while at the second a server answers but
  // has no such page. Both must lead to the same message and end once it is closed.
  for (const std::string& address : {std::string("http://127.0.0.1:1/"), "http://" + server->Address() + "/web/none"}) {
    const Task<> reading = WebViewHelper::ShowSimpleWebView(address);
    Play(R"(await "接続に失敗しました"; tap "Close")");
    Await(reading);
  }
}

}  // namespace
}  // namespace Qel
