// Bodies, their shapes, and the joints between them.
//
// A body belongs to the node that it stands under, a shape to its body. A joint names its bodies by tag, so it stands
// after them in the file; it works from the moment when both are on screen.
#include "engine/physics/Physics.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

namespace {

using Element = QELReader::Element;

// Vertices past this number are dropped without a log line.
constexpr std::size_t MaximumPoints = 1000;

// A coordinate that is absent or unreadable counts as 0.
Vec2 pointOf(Element element, const char* x, const char* y) {
    return {element.FloatAttribute(x), element.FloatAttribute(y)};
}

// Reads only the direct child elements named Vertex, in the order of the file. That name has no
// row in the element table, so parse passes over them later without building anything.
std::vector<Vec2> pointsOf(Element element) {
    std::vector<Vec2> points;
    for (const auto* vertex = element.FirstChildElement("Vertex"); vertex && points.size() < MaximumPoints;
         vertex = vertex->NextSiblingElement("Vertex"))
        points.push_back(pointOf(*vertex, "x", "y"));
    return points;
}

Size sizeOf(Element element) { return {element.FloatAttribute("width"), element.FloatAttribute("height")}; }
Vec2 offsetOf(Element element) { return pointOf(element, "offsetX", "offsetY"); }
// An absent border is 1, while one given as 0 stays 0.
float borderOf(Element element) { return element.Attribute("border") ? element.FloatAttribute("border") : 1; }
// The values fill the material by position, so their order must match that of PhysicsMaterial.
// Absent ones are 0.
PhysicsMaterial materialOf(Element element) {
    return {element.FloatAttribute("density"), element.FloatAttribute("restitution"),
            element.FloatAttribute("friction")};
}

// Gives the shape to the body that it stands in, and enters it in the reader's table when it has a tag.
PhysicsShape* addShape(QELReader* reader, Object* parent, PhysicsShape* shape, int tag, bool addsMass = false) {
    auto* body = as<PhysicsBody>(parent);
    // A shape outside a body is not entered in the table either.
    if (!body || !shape) return nullptr;
    // Only circles ask for mass to be added; the other shapes keep the default of false.
    body->addShape(shape, addsMass);
    // An absent tag reads as 0, so only positive tags are entered. A second shape with the same
    // tag takes over the entry.
    if (tag > 0) {
        shape->setTag(tag);
        reader->tags[tag] = shape;
    }
    return shape;
}

// Makes the joint between the two bodies that the element names; null when one is missing.
template <class Make>
PhysicsJoint* readJoint(QELReader* reader, Object* parent, Element element, Make make) {
    // Tags are resolved at once, against what has been read so far; a body that comes later in the
    // file is not found.
    PhysicsBody* a = reader->getBodyA(parent, element.IntAttribute("tagA"));
    PhysicsBody* b = reader->getBodyB(element.IntAttribute("tagB"));
    if (!a || !b) return nullptr;
    // Called only with two bodies, so the functions passed in below need no null checks.
    PhysicsJoint* joint = make(a, b);
    if (const int tag = element.IntAttribute("tag"); tag > 0) {
        joint->setTag(tag);
        reader->tags[tag] = joint;
    }
    // Comes last, when the joint has its settings and tag.
    joint->join();
    return joint;
}

} // namespace

Object* QELReader::parsePhysicsBody(Object* parent, Element element) {
    PhysicsBody* body = PhysicsBody::create();
    auto* node = as<Node>(parent);
    // Without a node the body is returned bare: no attributes are applied and it is not entered in
    // the table. Its shapes are still added to it.
    if (!node) return body;

    static const AttributeTable<PhysicsBody> own{
        {"dynamic", [](auto& body, auto& value) { body.setDynamic(value.BoolValue()); }},
        {"rotationEnable", [](auto& body, auto& value) { body.setRotationEnabled(value.BoolValue()); }},
        {"rest", [](auto& body, auto& value) { body.setResting(value.BoolValue()); }},
        {"tag", [](auto& body, auto& value) { body.setTag(value.IntValue()); }},
        {"linearDamping", [](auto& body, auto& value) { body.setLinearDamping(value.FloatValue()); }},
        {"angularDamping", [](auto& body, auto& value) { body.setAngularDamping(value.FloatValue()); }},
        {"moment", [](auto& body, auto& value) { body.setMoment(value.FloatValue()); }},
        {"rotationOffset", [](auto& body, auto& value) { body.setRotationOffset(value.FloatValue()); }},
        {"group", [](auto& body, auto& value) { body.setGroup(value.IntValue()); }},
        {"categoryBitmask", [](auto& body, auto& value) { body.setCategoryMask(value.IntValue()); }},
        {"collisionBitmask", [](auto& body, auto& value) { body.setCollisionMask(value.IntValue()); }},
        {"contactTestBitmask", [](auto& body, auto& value) { body.setContactTestMask(value.IntValue()); }},
        {"velocityLimit", [](auto& body, auto& value) { body.setVelocityLimit(value.FloatValue()); }},
        {"angularVelocityLimit", [](auto& body, auto& value) { body.setAngularVelocityLimit(value.FloatValue()); }},
        {"angularVelocity", [](auto& body, auto& value) { body.setAngularVelocity(value.FloatValue()); }},
    };
    // Names that are not in the table are ignored here, since a body is no node and has no common
    // attributes to fall back on.
    for (const auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next())
        if (const auto entry = own.find(attribute->Name()); entry != own.end()) entry->second(*body, *attribute);
    // Must follow the loop, which is what sets the tag of the body. Unlike shapes and joints, a
    // body is entered under whatever number is given, 0 and negative ones included.
    if (element.Attribute("tag")) tags[body->tag()] = body;

    // Asked after the loop so that the dynamic attribute has taken effect wherever it stands in
    // the element. For a body that is not dynamic, velocity and force are ignored.
    if (body->isDynamic()) {
        body->setVelocity(pointOf(element, "velocityX", "velocityY"));
        body->applyForce(pointOf(element, "forceX", "forceY"));
    }
    body->setPositionOffset(pointOf(element, "positionOffsetX", "positionOffsetY"));
    // The node gets the body only once it is fully set up; shapes follow when parse reads the
    // child elements.
    node->setPhysicsBody(body);
    return body;
}

// --- Shapes

Object* QELReader::parseCircleShape(Object* parent, Element element) {
    // The true at the end makes the circle add its mass to the body.
    addShape(this, parent,
             PhysicsShape::circle(element.FloatAttribute("radius"), materialOf(element), offsetOf(element)),
             element.IntAttribute("tag"), true);
    // Null, not the shape, so anything inside this element is read without a parent.
    return nullptr;
}

Object* QELReader::parseBoxShape(Object* parent, Element element) {
    addShape(this, parent, PhysicsShape::box(sizeOf(element), materialOf(element), offsetOf(element)),
             element.IntAttribute("tag"));
    return nullptr;
}

// The outline comes from the Vertex elements, and the offset is passed along with the points
// rather than added to them here.
Object* QELReader::parsePolygonShape(Object* parent, Element element) {
    return addShape(this, parent, PhysicsShape::polygon(pointsOf(element), materialOf(element), offsetOf(element)),
                    element.IntAttribute("tag"));
}

// One element can give a chain of segments, each a shape of its own. With tag 7 and four vertices
// there are three segments, entered under 7, 8 and 9, yet all three carry the tag 7. The numbers
// after the tag are therefore taken, and another element using them would replace the entry or be
// replaced.
Object* QELReader::parseEdgeSegmentShape(Object* parent, Element element) {
    const int tag = element.IntAttribute("tag");
    const auto addSegment = [&](Vec2 from, Vec2 to, int entry) {
        PhysicsShape* shape = PhysicsShape::edgeSegment(from, to, materialOf(element), borderOf(element));
        PhysicsShape* added = addShape(this, parent, shape, entry);
        // Undoes the number that addShape has just set as the tag, leaving it only as the key in
        // the table.
        if (added && tag > 0) added->setTag(tag);
        return added;
    };
    const std::vector<Vec2> points = pointsOf(element);
    // With fewer than two vertices there is no line to draw between them, so the ends come from
    // the attributes and a single vertex is ignored. Only this way returns the shape.
    if (points.size() < 2) return addSegment(pointOf(element, "fromX", "fromY"), pointOf(element, "toX", "toY"), tag);
    // All segments share the tag; the table holds them under the numbers from there on.
    for (std::size_t i = 1; i < points.size(); ++i)
        addSegment(points[i - 1], points[i], tag > 0 ? tag + int(i) - 1 : 0);
    return nullptr;
}

// Takes a border but no offset, so the box can't be shifted by its element.
Object* QELReader::parseEdgeBoxShape(Object* parent, Element element) {
    return addShape(this, parent, PhysicsShape::edgeBox(sizeOf(element), materialOf(element), borderOf(element)),
                    element.IntAttribute("tag"));
}

Object* QELReader::parseEdgePolygonShape(Object* parent, Element element) {
    return addShape(this, parent, PhysicsShape::edgePolygon(pointsOf(element), materialOf(element), borderOf(element)),
                    element.IntAttribute("tag"));
}

Object* QELReader::parseEdgeChainShape(Object* parent, Element element) {
    return addShape(this, parent, PhysicsShape::edgeChain(pointsOf(element), materialOf(element), borderOf(element)),
                    element.IntAttribute("tag"));
}

// --- Joints

PhysicsBody* QELReader::getBodyB(int tagB) const {
    // A node comes before a body with the same number. If that node has no body the result is
    // null, and readJoint then makes no joint.
    if (auto* node = find(tagB)) return node->physicsBody();
    return find<PhysicsBody>(tagB);
}

// A tag that names neither a body nor a node leaves the body that the joint stands in.
PhysicsBody* QELReader::getBodyA(Object* parent, int tagA) const {
    // Looks the tag up as any object, to tell what it names. Only a tag that names something else,
    // such as a shape, gets past the next line to the parent; one that names nothing goes to
    // getBodyB.
    const auto* named = find<Object>(tagA);
    if (!named || as<const Node>(named) || as<const PhysicsBody>(named)) return getBodyB(tagA);
    // A joint may stand in a node, whose body is then used, or directly in the body.
    if (auto* node = as<Node>(parent)) return node->physicsBody();
    return as<PhysicsBody>(parent);
}

Object* QELReader::parseJointDistance(Object* parent, Element element) {
    // The function captures the element by reference, which holds because readJoint calls it
    // before returning. The other joints rely on the same.
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        PhysicsJoint* joint = PhysicsJoint::distance(a, b, pointOf(element, "anchorPointXA", "anchorPointYA"),
                                                     pointOf(element, "anchorPointXB", "anchorPointYB"));
        // Read as a whole number, so 12.5 becomes 12, and set before readJoint joins the bodies.
        joint->setDistance(float(element.IntAttribute("distance")));
        return joint;
    });
}

Object* QELReader::parseJointFixed(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::fixed(a, b, pointOf(element, "anchorPointX", "anchorPointY"));
    });
}

Object* QELReader::parseJointGear(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::gear(a, b, element.FloatAttribute("phase"), element.FloatAttribute("ratio"));
    });
}

Object* QELReader::parseJointGroove(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        // The two ends of the groove come first, then the anchor; swapping them would still
        // compile, as all three are points.
        return PhysicsJoint::groove(a, b, pointOf(element, "grooveXA", "grooveYA"),
                                    pointOf(element, "grooveXB", "grooveYB"),
                                    pointOf(element, "anchorPointX", "anchorPointY"));
    });
}

// Takes min and max as whole numbers, unlike the rotary limit, which keeps fractions.
Object* QELReader::parseJointLimit(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::limit(a, b, pointOf(element, "anchorPointXA", "anchorPointYA"),
                                   pointOf(element, "anchorPointXB", "anchorPointYB"),
                                   float(element.IntAttribute("min")), float(element.IntAttribute("max")));
    });
}

Object* QELReader::parseJointMotor(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::motor(a, b, element.FloatAttribute("rate"));
    });
}

Object* QELReader::parseJointPin(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::pin(a, b, pointOf(element, "anchorPointX", "anchorPointY"));
    });
}

Object* QELReader::parseJointRatchet(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::ratchet(a, b, element.FloatAttribute("phase"), element.FloatAttribute("ratchet"));
    });
}

// Has no anchor points, only the two bounds, which may be fractions.
Object* QELReader::parseJointRotaryLimit(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::rotaryLimit(a, b, element.FloatAttribute("min"), element.FloatAttribute("max"));
    });
}

Object* QELReader::parseJointRotarySpring(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::rotarySpring(a, b, element.FloatAttribute("stiffness"), element.FloatAttribute("damping"));
    });
}

// Reads an anchor for each body besides stiffness and damping, where the rotary spring has only
// the latter two.
Object* QELReader::parseJointSpring(Object* parent, Element element) {
    return readJoint(this, parent, element, [&](PhysicsBody* a, PhysicsBody* b) {
        return PhysicsJoint::spring(a, b, pointOf(element, "anchorPointXA", "anchorPointYA"),
                                    pointOf(element, "anchorPointXB", "anchorPointYB"),
                                    element.FloatAttribute("stiffness"), element.FloatAttribute("damping"));
    });
}

} // namespace qel
