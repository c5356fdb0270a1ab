// Ready-made emitters, and those that a property list describes.
#include "engine/core/Log.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/PropertyList.h"
#include "engine/store/Files.h"

namespace engine {

namespace {

using Properties = ParticleSystem::Properties;

// What the presets have in common: a steady stream that never ends, and fades.
Properties stream(int capacity, float life, float size, ColorF start, ColorF end) {
    // The duration keeps its default, Forever; a preset that ends sets it after this call.
    Properties p;
    p.capacity = capacity;
    p.life = life;
    // A quarter to either side: a life of 4 seconds becomes 3 to 5.
    p.lifeVar = life / 4;
    // As many are born in one lifetime as there is room for, which keeps the pool about full: 250
    // places and 4 seconds give 62.5 a second.
    p.emissionRate = float(capacity) / life;
    p.startSize = size;
    p.startSizeVar = size / 4;
    p.startColor = start;
    p.endColor = end;
    return p;
}

// Sends the stream towards `angle`, the whole way round with a variance of 180.
void aim(Properties& p, float angle, float angleVar, float speed, float speedVar) {
    p.angle = angle;
    p.angleVar = angleVar;
    p.speed = speed;
    p.speedVar = speedVar;
}

// stream() replaces the whole of p, so in each case it has to come first; what is set before it
// would be lost.
Properties preset(ParticleSystem::Preset kind) {
    using enum ParticleSystem::Preset;
    Properties p;
    switch (kind) {
    case Flower:
        p = stream(250, 4, 30, {0.95f, 0.45f, 0.6f, 1}, {1, 0.85f, 0.4f, 0});
        aim(p, 90, 180, 80, 10);
        // Below 0 it pulls back towards the start, while the tangential share bends the way
        // counter-clockwise.
        p.radialAcceleration = -50;
        p.tangentialAcceleration = 15;
        break;
    case Sun:
        p = stream(350, 1, 32, {0.85f, 0.3f, 0.08f, 1}, {0.3f, 0.05f, 0, 0});
        aim(p, 90, 180, 22, 6);
        break;
    case Fire:
        p = stream(250, 2.4f, 54, {0.8f, 0.32f, 0.1f, 0.7f}, {0.35f, 0.03f, 0, 0});
        aim(p, 90, 10, 70, 22);
        p.positionVar = {36, 10};
        // Shrinks from about 54 to 12. The presets that leave endSize at -1 keep the size that a
        // particle is born with.
        p.endSize = 12;
        break;
    case Fireworks:
        p = stream(900, 3, 8, {0.6f, 0.6f, 0.6f, 1}, {0.5f, 0.4f, 0.3f, 0});
        // Each channel varies by itself from 0.2 to 1, so every spark gets its own colour instead
        // of a shade of grey.
        p.startColorVar = {0.4f, 0.4f, 0.4f, 0};
        aim(p, 90, 20, 190, 50);
        // Against a speed of 190 upwards this lets a spark climb for about 2.1 seconds of its 3
        // before it falls.
        p.gravity = {0, -90};
        break;
    case Galaxy:
        p = stream(300, 4, 20, {0.25f, 0.35f, 0.85f, 1}, {0.1f, 0.05f, 0.2f, 0});
        aim(p, 90, 180, 100, 30);
        p.radialAcceleration = -70;
        p.tangentialAcceleration = 60;
        break;
    case Meteor:
        p = stream(150, 1.6f, 56, {0.3f, 0.55f, 0.95f, 0.9f}, {0.05f, 0.05f, 0.2f, 0});
        aim(p, 90, 12, 20, 6);
        p.gravity = {-200, 200};
        p.endSize = 10;
        break;
    case Spiral:
        p = stream(500, 4, 12, {0.6f, 0.5f, 0.8f, 1}, {0.4f, 0.5f, 0.9f, 0});
        // No aim() here: with the angle and its variance at 0, all set out in the same direction
        // and form one arm. The radius grows from 0 to 130 in 4 seconds while the angle turns by
        // 880 degrees, nearly two and a half rounds.
        p.mode = ParticleSystem::Mode::Radius;
        p.lifeVar = 0;
        p.endRadius = 130;
        p.rotatePerSecond = 220;
        break;
    case Explosion:
        p = stream(500, 3, 16, {1, 0.7f, 0.3f, 1}, {0.5f, 0.1f, 0.1f, 0});
        aim(p, 90, 180, 80, 40);
        // 5000 a second for 0.1 seconds make 500, just the capacity, so the whole pool goes off in
        // one burst. The rate from stream() would give only about 17 in that time.
        p.duration = 0.1f;
        p.emissionRate = 5000;
        break;
    case Smoke:
        p = stream(160, 4, 60, {0.75f, 0.75f, 0.75f, 0.2f}, {0.5f, 0.5f, 0.5f, 0});
        aim(p, 90, 8, 60, 15);
        p.positionVar = {18, 0};
        // Grows while it fades, from about 60 to 110.
        p.endSize = 110;
        break;
    case Snow:
        p = stream(300, 12, 10, {1, 1, 1, 0.95f}, {1, 1, 1, 0.2f});
        aim(p, -90, 8, 70, 22);
        // Born anywhere on a level line that reaches 667 to each side of the node, and falling
        // from there. Rain does the same.
        p.positionVar = {667, 0};
        break;
    case Rain:
        p = stream(1000, 1.6f, 7, {0.75f, 0.85f, 1, 0.8f}, {0.7f, 0.82f, 1, 0.4f});
        aim(p, -90, 3, 560, 60);
        p.positionVar = {667, 0};
        break;
    }
    return p;
}

// Puts the channel behind the name: "startColor" reads "startColorRed" and its three sisters.
ColorF color(const PropertyList& list, const std::string& name) {
    return {list[name + "Red"].number(), list[name + "Green"].number(), list[name + "Blue"].number(),
            list[name + "Alpha"].number()};
}

Properties read(const PropertyList& list) {
    Properties p;
    const struct {
        const char* key;
        float Properties::*member;
    } numbers[] = {
        {"duration", &Properties::duration},
        {"particleLifespan", &Properties::life},
        {"particleLifespanVariance", &Properties::lifeVar},
        {"startParticleSize", &Properties::startSize},
        {"startParticleSizeVariance", &Properties::startSizeVar},
        {"finishParticleSize", &Properties::endSize},
        {"finishParticleSizeVariance", &Properties::endSizeVar},
        {"rotationStart", &Properties::startSpin},
        {"rotationStartVariance", &Properties::startSpinVar},
        {"rotationEnd", &Properties::endSpin},
        {"rotationEndVariance", &Properties::endSpinVar},
        {"angle", &Properties::angle},
        {"angleVariance", &Properties::angleVar},
        {"speed", &Properties::speed},
        {"speedVariance", &Properties::speedVar},
        {"tangentialAcceleration", &Properties::tangentialAcceleration},
        {"tangentialAccelVariance", &Properties::tangentialAccelerationVar},
        {"radialAcceleration", &Properties::radialAcceleration},
        {"radialAccelVariance", &Properties::radialAccelerationVar},
        {"maxRadius", &Properties::startRadius},
        {"maxRadiusVariance", &Properties::startRadiusVar},
        {"minRadius", &Properties::endRadius},
        {"minRadiusVariance", &Properties::endRadiusVar},
        {"rotatePerSecond", &Properties::rotatePerSecond},
        {"rotatePerSecondVariance", &Properties::rotatePerSecondVar},
    };
    // A key that is absent leaves the default, which matters where that is not 0: without a
    // "duration" the emitter runs forever, without a "finishParticleSize" the size stays as at the
    // start.
    for (const auto& [key, member] : numbers)
        if (list.has(key)) p.*member = list[key].number();
    p.mode = list["emitterType"].number() == 1 ? ParticleSystem::Mode::Radius : ParticleSystem::Mode::Gravity;
    // The range is enforced while the number is still a float, as a float too big for an int must
    // not be converted. It also bounds the memory that setProperties() reserves.
    p.capacity = int(std::clamp(list["maxParticles"].number(), 0.f, 100000.f));
    // Derived as in stream(), after life and capacity have been read. A life of 0 gives a rate of
    // 0, with which update() sends out nothing.
    p.emissionRate = p.life > 0 ? float(p.capacity) / p.life : 0;
    p.startColor = color(list, "startColor");
    p.startColorVar = color(list, "startColorVariance");
    p.endColor = color(list, "finishColor");
    p.endColorVar = color(list, "finishColorVariance");
    p.positionVar = {list["sourcePositionVariancex"].number(), list["sourcePositionVariancey"].number()};
    p.gravity = {list["gravityx"].number(), list["gravityy"].number()};
    return p;
}

} // namespace

ParticleSystem* ParticleSystem::create(Preset kind) {
    ParticleSystem* system = create();
    system->setProperties(preset(kind));
    // Adding light can only brighten what lies behind, so these three cover it instead. The other
    // presets keep the additive default.
    if (kind == Preset::Smoke || kind == Preset::Snow || kind == Preset::Rain) system->setBlend(Blend::Normal);
    return system;
}

ParticleSystem* ParticleSystem::create(const std::string& plistFile) {
    const PropertyList list = PropertyList::parse(files().readText(plistFile));
    // This key stands for the whole list: without it there is no capacity, and so nothing to show.
    if (!list.has("maxParticles")) {
        log("cannot read the particles %s", plistFile.c_str());
        return nullptr;
    }
    ParticleSystem* system = create();
    system->setProperties(read(list));
    system->setPosition(list["sourcePositionx"].number(), list["sourcePositiony"].number());
    // The number that the common designers write for "add to what is there".
    system->setBlend(list["blendFuncDestination"].number() == 1 ? Blend::Additive : Blend::Normal);
    const std::string picture = list["textureFileName"].text;
    // Up to and with the last slash: "a/b.plist" gives "a/". Without a slash, rfind returns npos,
    // and adding 1 wraps it to 0, so the folder is empty.
    const std::string folder = plistFile.substr(0, plistFile.rfind('/') + 1);
    // A picture that is not named or not there is no failure: the texture stays null and draw()
    // takes the soft spot.
    if (!picture.empty() && files().exists(folder + picture)) system->setTexture(textures().load(folder + picture));
    return system;
}

} // namespace engine
