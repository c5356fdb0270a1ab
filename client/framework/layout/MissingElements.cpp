// Layouts are read without their bodies until these are there.
#include "framework/layout/QELReader.h"

namespace qel {

// Gives the physics elements of the table a definition to link against, each yielding null. They
// are weak, so an ordinary definition of the same method linked into the program takes the place
// of its stub without any change here. With a stub in use the element leaves its node untouched,
// and parse still walks the child elements, with null as their parent.
[[gnu::weak]] engine::Object* QELReader::parsePhysicsBody(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseCircleShape(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseBoxShape(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parsePolygonShape(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseEdgeSegmentShape(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseEdgeBoxShape(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseEdgePolygonShape(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseEdgeChainShape(engine::Object*, Element) { return nullptr; }
// The joint stubs ignore their element just as the body and shape stubs do. Nothing is entered in
// the reader's tags, so code that looks up a joint by its tag must expect to find none.
[[gnu::weak]] engine::Object* QELReader::parseJointDistance(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointFixed(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointGear(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointGroove(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointLimit(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointMotor(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointPin(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointRatchet(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointRotaryLimit(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointRotarySpring(engine::Object*, Element) { return nullptr; }
[[gnu::weak]] engine::Object* QELReader::parseJointSpring(engine::Object*, Element) { return nullptr; }

} // namespace qel
