#include "ui/effects/LentMaterials.h"

#include "core/NotesOn.h"
#include "engine/graphics/Material.h"

#include <algorithm>

namespace Client {

namespace {

struct Loans {
    struct Loan {
        int lender; // its id
        Ref<Material> material;
    };
    Ref<Material> own; // null: the default one
    std::vector<Loan> open;
};
NotesOn<UI::Graphic, Loans> lent;

} // namespace

void LentMaterials::Put(UI::Graphic& graphic, const Object& lender, Material& material) {
    Loans& loans = lent.Get(graphic);
    Material* now = graphic.GetMaterial();
    // A copied graphic may have come with a lent material, which is not its own.
    const bool isLent = now == &material || (now && now->IsKeywordEnabled("ENABLE_SOFT_CLIP"));
    if (loans.open.empty() && !isLent && now != UI::Graphic::DefaultMaterial()) loans.own = now;
    std::erase_if(loans.open, [&](const Loans::Loan& loan) { return loan.lender == lender.GetInstanceID(); });
    loans.open.push_back({lender.GetInstanceID(), &material});
    graphic.SetMaterial(&material);
}

void LentMaterials::TakeBack(UI::Graphic& graphic, const Object& lender) {
    Loans* loans = lent.Find(graphic);
    if (!loans) return;
    const Ref<Material> shown = loans->open.back().material;
    if (!std::erase_if(loans->open, [&](const auto& loan) { return loan.lender == lender.GetInstanceID(); })) return;
    if (!shown || graphic.GetMaterial() == shown) // else scripts have given it another one meanwhile
        graphic.SetMaterial(loans->open.empty() ? loans->own.Get() : loans->open.back().material.Get());
    if (loans->open.empty()) lent.Remove(graphic);
}

} // namespace Client
