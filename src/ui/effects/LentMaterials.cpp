#include "ui/effects/LentMaterials.h"

#include "core/NotesOn.h"
#include "engine/graphics/Material.h"

#include <algorithm>

namespace Client {

namespace {

struct Loans {
    struct Loan {
        WeakRef<Component> lender;
        Ref<Material> material;

        static void Describe(TypeBuilder<Loan>& type) { type.Field("lender", &Loan::lender).Field("material", &Loan::material); }
    };
    Ref<Material> own; // null: the default one
    std::vector<Loan> open;

    static void Describe(TypeBuilder<Loans>& type) { type.Field("own", &Loans::own).Field("open", &Loans::open); }
};
NotesOn<UI::Graphic, Loans> lent;

} // namespace

void LentMaterials::Put(UI::Graphic& graphic, Component& lender, Material& material) {
    Loans& loans = lent.Get(graphic);
    if (loans.open.empty() && graphic.GetMaterial() != UI::Graphic::DefaultMaterial()) loans.own = graphic.GetMaterial();
    // A graphic that was copied out of a window may still have the material of a lender there.
    std::erase_if(loans.open, [&](const Loans::Loan& loan) { return loan.lender == &lender || !loan.lender; });
    loans.open.push_back({&lender, &material});
    graphic.SetMaterial(&material);
}

void LentMaterials::TakeBack(UI::Graphic& graphic, const Component& lender) {
    Loans* loans = lent.Find(graphic);
    if (!loans) return;
    const Ref<Material> shown = loans->open.back().material;
    if (!std::erase_if(loans->open, [&](const auto& loan) { return loan.lender == &lender; })) return;
    if (!shown || graphic.GetMaterial() == shown) // else scripts have given it another one meanwhile
        graphic.SetMaterial(loans->open.empty() ? loans->own.Get() : loans->open.back().material.Get());
    if (loans->open.empty()) lent.Remove(graphic);
}

} // namespace Client
