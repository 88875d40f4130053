/*
 * Notes beside a graphic hold its own material and a stack of loans, the newest last. Put adds a
 * loan on top and shows it; TakeBack removes one and shows what is then on top, or the graphic's
 * own. The note goes with the last loan, so TakeBack can count on finding at least one in it.
 */
#include "ui/effects/LentMaterials.h"

#include "core/NotesOn.h"
#include "engine/graphics/Material.h"
#include "engine/scene/FrameTasks.h"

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
    void AfterCopy(UI::Graphic& copy, const Copies&) const;
    // Loans whose lender is gone end along with the given one. With null, only those end.
    bool End(const Component* lender) {
        return std::erase_if(open, [&](const Loan& loan) { return loan.lender == lender || !loan.lender; });
    }
};
NotesOn<UI::Graphic, Loans> lent;

// The copy has the same lenders, until its place says which of them are above it.
void Loans::AfterCopy(UI::Graphic& copy, const Copies&) const {
    Loans& copied = lent.Get(copy);
    for (size_t i = 0; i < open.size(); ++i)
        if (!copied.open[i].lender) copied.open[i].lender = open[i].lender; // which isn't copied along
    // Waits until the copy has its parent. Loans from lenders that aren't above it lose their
    // lender, and TakeBack with null then clears them away.
    BeforeDrawing().Delay([copy = WeakRef<UI::Graphic>(&copy)] {
        Loans* loans = copy ? lent.Find(*copy) : nullptr;
        if (!loans) return;
        for (Loan& loan : loans->open)
            if (loan.lender && !copy->transform->IsChildOf(*loan.lender->transform)) loan.lender = nullptr;
        LentMaterials::TakeBack(*copy, nullptr);
    });
}

} // namespace

void LentMaterials::Put(UI::Graphic& graphic, Component& lender, Material& material) {
    Loans& loans = lent.Get(graphic);
    // Only the first loan may record this: later the graphic shows a borrowed material.
    if (loans.open.empty() && graphic.GetMaterial() != UI::Graphic::DefaultMaterial()) loans.own = graphic.GetMaterial();
    // A lender has one loan at a time, and lending again moves it to the top.
    loans.End(&lender);
    loans.open.push_back({&lender, &material});
    graphic.SetMaterial(&material);
}

void LentMaterials::TakeBack(UI::Graphic& graphic, const Component* lender) {
    Loans* loans = lent.Find(graphic);
    if (!loans) return;
    // Read before End, which may erase this very loan. If A lent before B, taking back A leaves
    // B's material showing.
    const Ref<Material> shown = loans->open.back().material;
    if (!loans->End(lender)) return;
    if (!shown || graphic.GetMaterial() == shown) // else scripts have given it another one meanwhile
        graphic.SetMaterial(loans->open.empty() ? loans->own.Get() : loans->open.back().material.Get());
    if (loans->open.empty()) lent.Remove(graphic);
}

} // namespace Client
