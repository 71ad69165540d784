/*
 * Runs Finish on small hand-written bundles and looks at the text of one resource afterwards. One
 * turns literal text into a resource, and FinishedText sends a bundle through Finish and picks the
 * result by name. The cases cover wildcards in templates, clips that build on a base, and the
 * lists that vehicles and riders get.
 */
#include "tools/builder/finish.h"

#include <gtest/gtest.h>

using namespace Content;

static BundleResource One(std::string name, std::string kind, std::string_view text) {
    return {std::move(name), std::move(kind), Bytes(text.begin(), text.end())};
}
// Finish changes the bundle in place, so it is taken by value and the tests can keep theirs const.
// A missing name returns a text that matches no expectation and shows up in the failure message.
static std::string FinishedText(Resources bundle, const std::string& name, const Resources* otherResources = nullptr) {
    Finish(bundle, otherResources);
    for (const BundleResource& resource : bundle)
        if (resource.name == name) return ToText(resource.content);
    return "(missing)";
}

TEST(FinishBundle, ReplacesAFolderWildcardWithItsClips) {
    const Resources bundle = {One("moves/a", "clip", "- ."), One("moves/b", "clip", "- ."), One("other", "clip", "- ."),
                              One("T", "template", "- T\n  ClipPlayer clips=[<moves/*>]\n")};
    EXPECT_EQ(FinishedText(bundle, "T"), "- T\n  ClipPlayer clips=[<moves/a>, <moves/b>]\n");
}

TEST(FinishBundle, FillsMissingTracksFromTheBaseClipsFirstFrame) {
    // The chain is b, m, i. b keeps its own Arm angles of 9, takes the position of Arm from m, and
    // gets Left Leg from i through m. Of the two keys in i, the one at time 0 remains, without
    // smooth.
    const Resources bundle = {One("b", "clip", "base=<m> length=2\n- Arm angles=[0: (9, 9, 9)]\n"),
                              One("i", "clip", "- \"Left Leg\" angles=smooth[0: (1, 2, 3), 1: (4, 5, 6)]\n"),
                              One("m", "clip", "base=<i>\n- Arm angles=[0: (7, 7, 7)] position=[0: (0, 0, 0)]\n")};
    EXPECT_EQ(FinishedText(bundle, "b"),
              "length=2\n- Arm angles=[0: (9, 9, 9)] position=[0: (0, 0, 0)]\n- \"Left Leg\" angles=[0: (1, 2, 3)]\n");
    // A clip that is its own base must end in an error, not in an endless chain.
    EXPECT_THROW(FinishedText({One("b", "clip", "base=<b>\n- .")}, "b"), std::runtime_error);
}

TEST(FinishBundle, AddsListsOfPartsToVehicles) {
    // Body is found through the second set of resources. Its hood has a collider and its body has
    // none, so the collider list must hold the hood alone.
    const Resources otherResources = {One("Body", "template",
                                          "- Body\n"
                                          "  - \"car hood\"\n"
                                          "    MeshRenderer\n"
                                          "    MeshCollider\n"
                                          "  - \"car body\"\n"
                                          "    MeshRenderer\n")};
    const Resources bundle = {One("V", "template",
                                  "- V\n"
                                  "  VehicleObject Seats=none\n"
                                  "  - Motion\n"
                                  "    - body <Body>\n"
                                  "    - Dummy_cha\n"
                                  "    - Dummy_shield\n")};
    const std::string text = FinishedText(bundle, "V", &otherResources);
    const auto contains = [&](const char* part) { return text.find(part) != text.npos; };
    EXPECT_TRUE(contains("Motion/body/\"car body\", Motion/body/\"car hood\", Motion/body/\"car body\""))
        << "the body must stand in for missing parts: " << text;
    EXPECT_TRUE(contains("m_vehicleParts.Hood.Mesh=Motion/body/\"car hood\"")) << text;
    EXPECT_TRUE(contains("allColliderList=[Motion/body/\"car hood\"]")) << text;
    EXPECT_TRUE(contains("UnShieldPosition=Motion/Dummy_shield")) << text;
    EXPECT_TRUE(contains(" Seats=none\n  - Motion\n")) << text;  // keeps existing fields and inserts no line below
    EXPECT_TRUE(contains("- AreaBox\n    AreaObject\n")) << text;
}

TEST(FinishBundle, AddsEachClipsUpperBodyRotationToRiders) {
    // A turn of 90 degrees about y is the quaternion (0, sin 45, 0, cos 45), which gives 0.70711
    // twice. The key at time 1 has no turn and must not count.
    const Resources bundle = {
        One("r/idle", "clip", "- \"Bip002 Pelvis\" angles=[0: (0, 90, 0), 1: (0, 0, 0)]\n"),
        One("R", "template", "- R\n  CharacterObject\n  - Motion\n    ClipPlayer clips=[<r/*>]\n")};
    const std::string text = FinishedText(bundle, "R");
    EXPECT_NE(text.find("allAnimationList=[idle] allQuaternionList=[{quat=(0, 0.70711, 0, 0.70711)}]"), text.npos)
        << text;
}
