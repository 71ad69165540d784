// A large class is put together from concerns: small classes, each with a header, a source and private data of its own.
// The whole derives from them and adds only its life and the order in which they step.
#pragma once

template <class Whole, class Self>
class alignas(8) ConcernOf {  // aligned as events expect of whomever they call
protected:
    // The others, by their public operations.
    Whole& Me() { return static_cast<Whole&>(static_cast<Self&>(*this)); }
    const Whole& Me() const { return static_cast<const Whole&>(static_cast<const Self&>(*this)); }
};
