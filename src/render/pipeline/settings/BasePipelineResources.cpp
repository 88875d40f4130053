/*
 * Registers the type without fields; derived types describe their own.
 */
#include "render/pipeline/settings/BasePipelineResources.h"

namespace SrpEngine {

ENGINE_DESCRIBE(BasePipelineResources) {}

} // namespace SrpEngine
