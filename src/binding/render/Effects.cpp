/*
 * Exposes the radial blur, the wave effect and the grass to scripts, the last without any members.
 */
#include "binding/Table.h"
#include "render/features/picture/QxRadialBlur.h"
#include "render/features/picture/QxWaveEffect.h"
#include "render/scene/QxGrass.h"

namespace Client {

using Old::SRP::QxRadialBlur;

static void Bind(ClassTable<QxRadialBlur>& type) {
    // Scripts can both read and replace the material, but the three numbers can only be set:
    // reading them back isn't offered.
    type.Variable("material", &QxRadialBlur::material)
        .WriteOnly("intensity", &QxRadialBlur::intensity)
        .WriteOnly("sampleDistance", &QxRadialBlur::sampleDistance)
        .WriteOnly("fadeRadius", &QxRadialBlur::fadeRadius);
}
EXPOSE(ClassTable, QxRadialBlur)

static void Bind(ClassTable<QxWaveEffect>& type) { type.Fields("material waveStrength"); }
EXPOSE(ClassTable, QxWaveEffect)

static void Bind(ClassTable<QxGrass>&) {}
EXPOSE(ClassTable, QxGrass)

} // namespace Client
