/*
 * Checks which contacts of triggers and solid colliders are told to listeners, to whom and in what
 * order. A Witness sits on the object of a collider or body and writes each enter and exit, and
 * each stay in a trigger, into a list of strings. The tests change the scene, run steps and
 * compare the list through Take, which also empties it for the next round.
 */
#include "engine/physics/ContactListeners.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ContactTest = PhysicsTest;

struct Witness : Component, ITriggerListener, ICollisionListener {
  void OnTriggerEnter(Collider& other) override {
    heard.push_back("enter " + other.object->name);
    // Runs after the line is recorded, so a callback that throws or destroys still leaves its
    // trace.
    if (onEnter) onEnter(other);
  }
  void OnTriggerStay(Collider& other) override { heard.push_back("stay " + other.object->name); }
  void OnTriggerExit(Collider& other) override { heard.push_back("exit " + other.object->name); }
  void OnCollisionEnter(const Collision& collision) override {
    heard.push_back(collision.own.object->name + " hits " + collision.other.object->name);
    contact = collision.contacts.front();
  }
  void OnCollisionStay(const Collision&) override { ++stays; }
  void OnCollisionExit(const Collision& collision) override {
    heard.push_back("leaves " + collision.other.object->name);
  }

  std::vector<std::string> Take() { return std::exchange(heard, {}); }

  std::vector<std::string> heard;
  std::function<void(Collider&)> onEnter;
  ContactPoint contact;
  int stays = 0;
};

Ref<Witness> Watch(Ref<Collider> trigger) {
  trigger->SetTrigger(true);
  return trigger->object->Add<Witness>();
}

TEST_F(ContactTest, ATriggerTellsEnterStayAndExitToBoth) {
  const Ref<SphereCollider> volume = Make<SphereCollider>({}, "Volume");
  const Ref<Witness> witness = Watch(volume);
  const Ref<Witness> target = Watch(Make<CapsuleCollider>({2, 0, 0}, "Target"));
  RunSteps();
  EXPECT_THAT(witness->Take(), IsEmpty());
  // The target has a radius of 0.5 and begins at x = 1.5, so 1.6 reaches into it and 1.7 stays in
  // it. Moved to 2.3 it begins at 1.8, out of reach. The second step after that shows that the
  // exit is told once.
  volume->SetRadius(1.6f);
  RunSteps();
  volume->SetRadius(1.7f);
  RunSteps();
  target->object->SetPosition({2.3f, 0, 0});
  RunSteps(2);
  EXPECT_THAT(witness->Take(), ElementsAre("enter Target", "stay Target", "exit Target"));
  EXPECT_THAT(target->Take(), ElementsAre("enter Volume", "stay Volume", "exit Volume"));
}

TEST_F(ContactTest, AVolumeThatLivesForOneFrameFindsWhatStandsInItEachTime) {
  Make<BoxCollider>({}, "Target");
  // Stands in the same place but on the other side than the witness, so it must not be heard of.
  Make<BoxCollider>({}, "Twin")->object->SetSide(Side::Client);
  const Ref<Witness> witness = Watch(Make<SphereCollider>({}));
  witness->object->SetSide(Side::Server);
  for (int use = 0; use < 12; ++use) {
    witness->object->SetActive(true);
    // Shorter than a fixed step of 0.02 seconds, so some of the twelve frames have no step of
    // their own. The enter must come all the same, and exactly once.
    RunFrames(1, 0.007);
    witness->object->SetActive(false);
    EXPECT_THAT(witness->Take(), ElementsAre("enter Target"));
  }
}

TEST_F(ContactTest, AListenerMayDestroyAndThrow) {
  const Ref<Witness> witness = Watch(Make<SphereCollider>({}, "Volume"));
  const Ref<Collider> first = Make<BoxCollider>({}, "First");
  const Ref<Collider> second = Make<BoxCollider>({}, "Second");
  Make<BoxCollider>({}, "Third");
  witness->onEnter = [&](Collider& other) {
    if (first != &other) return;
    DestroyNow(first->object);
    DestroyNow(second->object);
    throw std::runtime_error("oops");
  };
  RunSteps(2);
  // The second collider is destroyed before its turn and is not told. The exception ends only that
  // one call, so Third is still entered. Neither of the destroyed colliders gives a stay or an
  // exit in the second step.
  EXPECT_THAT(witness->Take(), ElementsAre("enter First", "enter Third", "stay Third"));
  EXPECT_THAT(TakeErrors(), ElementsAre(testing::HasSubstr("Volume")));
}

TEST_F(ContactTest, ABodyHearsOfTheContactsOfItsParts) {
  const Ref<Witness> floor = Make<MeshCollider>({}, "Floor")->object->Add<Witness>();
  floor->object->Get<MeshCollider>()->SetMesh({{-9, 0, -9}, {9, 0, -9}, {0, 0, 9}}, {0, 1, 2});
  const Ref<Rigidbody> body = Make<Rigidbody>({1, 2, 0});
  Make<SphereCollider>({1, 3, 0}, "Head", body->object);
  Make<SphereCollider>({1, 1, 0}, "Foot", body->object);
  // Keeps the body upright, so that Head stays above and only Foot meets the floor.
  body->frozenRotation = Rigidbody::Frozen::All();
  const Ref<Witness> witness = body->object->Add<Witness>();
  RunFor(4);
  body->velocity.y = 5;
  RunSteps(5);
  EXPECT_THAT(witness->Take(), ElementsAre("Foot hits Floor", "leaves Floor"));
  EXPECT_GT(witness->stays, 100);
  EXPECT_THAT(witness->contact.point, IsNear(Vec3(1, 0, 0), 0.07f));
  // The normal points towards the listener's own collider: up for the body, down for the floor.
  EXPECT_THAT(witness->contact.normal, IsNear(Axis::Up, 0.01f));
  EXPECT_THAT(floor->contact.normal, IsNear(-Axis::Up, 0.01f));
}

}  // namespace
}  // namespace Qel
