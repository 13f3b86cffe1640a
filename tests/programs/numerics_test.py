"""Factors of matrices beside NumPy's, and the moments of the random distributions."""
import json
import math

import numpy as np
from harness import ProgramTest

# Arrays cross as JSON: their shape, real parts and imaginary parts.
PRELUDE = """⎕PP←17 ⋄ ⎕RL←7 1
from←{(s re im)←⎕JSON ⍵ ⋄ s⍴re+0J1×im}
show←{⎕←⎕JSON{(⍴⍵)(9○,⍵)(11○,⍵)}¨⍵}
"""
random = np.random.default_rng(5)


def real_and_complex(shape):
    return [random.normal(size=shape), random.normal(size=shape) + 1j * random.normal(size=shape)]


SQUARE = [m for n in (1, 2, 2, 2, 3, 5, 9, 15) for m in real_and_complex((n, n))] + [np.array(m) for m in (
    [[1, 1], [0, 1]], [[0, 1], [0, 0]], [[1, 1e-9], [0, 1]], [[2, 1], [0, 1]], [[0, -1], [1, 0]], [[1, 2], [2, 4]],
    np.eye(3), np.zeros((3, 3)), np.diag([1, 5, -3]), np.arange(16).reshape(4, 4), 1e50 * random.normal(size=(2, 2)))]
SQUARE += [scale * random.normal(size=(4, 4)) for scale in (1e-200, 1e200)]
OBLONG = [m for shape in ((1, 4), (4, 1), (2, 5), (7, 3)) for m in real_and_complex(shape)]
CLOSE_VALUES = [np.eye(*shape) + 1e-4 * m for shape in ((3, 3), (8, 8), (4, 6), (6, 4)) for m in real_and_complex(shape)]

GAMMA = [math.gamma(1 + k / 3) for k in (1, 2)]
MOMENTS = [  # name, parameters, mean, variance
    ("Uniform", "2 8", 5, 3), ("Beta", "2 3", 0.4, 0.04), ("Beta", "1 3", 0.25, 0.0375), ("Beta", "3 1", 0.75, 0.0375),
    ("Bernoulli", "0.3", 0.3, 0.21), ("Binomial", "20 0.25", 5, 3.75), ("Chi Squared", "5", 5, 10),
    ("Exponential", "4", 0.25, 0.0625), ("F", "6 30", 30 / 28, 1800 * 34 / (6 * 28**2 * 26)), ("Gamma", "3 2", 6, 12),
    ("Gamma", "0.5 2", 1, 2), ("Inverse Gamma", "12 11", 1, 0.1), ("Laplace", "1 2", 1, 8),
    ("Logistic", "1 2", 1, 4 * math.pi**2 / 3), ("Log Normal", "0 0.25", math.exp(1 / 32), math.expm1(1 / 16) * math.exp(1 / 16)),
    ("Normal", "3 2", 3, 4), ("Poisson", "3", 3, 3), ("Poisson", "10.5", 10.5, 10.5), ("Poisson", "200", 200, 200),
    ("Student T", "12", 0, 1.2), ("Weibull", "3 2", 2 * GAMMA[0], 4 * (GAMMA[1] - GAMMA[0] ** 2))]


class Numerics(ProgramTest):
    def factors(self, ibeam, matrices):
        texts = (json.dumps([m.shape, m.real.ravel().tolist(), m.imag.ravel().tolist()]) for m in matrices)
        lines = self.run_script(PRELUDE + "\n".join(f"show {ibeam}⌶from'{text}'" for text in texts)).splitlines()
        self.assertEqual(len(lines), len(matrices))
        for m, line in zip(matrices, lines):
            with self.subTest(matrix=m):
                *factors, converged = [(np.array(re) + 1j * np.array(im)).reshape(s) for s, re, im in json.loads(line)]
                self.assertEqual(converged, 1)
            yield m, *factors

    def close(self, a, b, scale=1):
        np.testing.assert_allclose(a, b, rtol=0, atol=1e-12 * np.abs(scale).max())

    def test_singular_values(self):
        for m, u, s, v in self.factors(8415, SQUARE + OBLONG + CLOSE_VALUES):
            self.close(u @ s @ v.conj().T, m, m)
            self.close(u @ u.conj().T, np.eye(len(u)))
            self.close(v @ v.conj().T, np.eye(len(v)))
            self.close(sorted(abs(s.diagonal()), reverse=True), np.linalg.svd(m, compute_uv=False), m)
            self.assertEqual(np.count_nonzero(s), np.count_nonzero(s.diagonal()))

    def test_eigenvalues(self):
        for m, values, vectors in self.factors(8417, SQUARE):
            self.close(m @ vectors, vectors * values, m)
            self.close(np.linalg.norm(vectors, axis=0), 1)
            self.close(abs(values[:, None] - np.linalg.eigvals(m)).min(axis=0), 0, m)

    def test_moments(self):
        count = 20000
        lines = [f"x←{given}(16808⌶)'{name}' {count} ⋄ ⎕←⎕JSON m,(+/×⍨x-m←(+/x)÷≢x)÷≢x" for name, given, *_ in MOMENTS]
        lines += [f"x←1 2(16808⌶)'Cauchy' {count} ⋄ ⎕←⎕JSON(+/¯1 1 3∘.>x)÷≢x"]
        *found, quartiles = map(json.loads, self.run_script(PRELUDE + "\n".join(lines)).splitlines())
        for (name, _, mean, variance), (found_mean, found_variance) in zip(MOMENTS, found, strict=True):
            self.assertAlmostEqual(found_mean, mean, delta=4 * math.sqrt(variance / count), msg=name)
            self.assertAlmostEqual(found_variance, variance, delta=0.08 * variance, msg=name)
        np.testing.assert_allclose(quartiles, [0.25, 0.5, 0.75], atol=0.015)
