#include "shell/Dictionary.h"

#include <gtest/gtest.h>

TEST(Dictionary, FindsATextUnderItsNumberAndTheOtherWayRound)
{
    const Ref<Dictionary> screens = make<Dictionary>();
    screens->set("3", "town");
    screens->set(0, "title");
    screens->set(3, "fight"); // The entry keeps its first key and its place.
    EXPECT_EQ(screens->keys()->join(), "3,0");
    EXPECT_TRUE(screens->keys()->at(0).isText());
    EXPECT_EQ(screens->get(3), "fight");
    EXPECT_EQ(screens->get(" 3 "), nullptr);
    EXPECT_EQ(screens->get(""), "title");

    EXPECT_TRUE(screens->remove(3));
    EXPECT_FALSE(screens->remove("3"));
    EXPECT_EQ(screens->values()->join(), "title");
}
